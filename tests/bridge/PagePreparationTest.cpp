/*
 * Checks what is done to a scan before it is read: enlarging small print, clearing dirt and
 * cutting off the strip of a neighbouring page. Pages are printed from known text, so the
 * untouched print is there to compare with, pixel by pixel. The preparation is worked out from the
 * image alone, and the tests change that image between calls.
 */
#include "bridge/PagePreparation.h"
#include "bridge/NeighbourPage.h"
#include "pages/SampleText.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <random>

// Large scans would take hundreds of megabytes.
TEST(PagePreparation, SmallPrintIsEnlargedOnPagesOfUsualSize) {
    const std::string line = "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    hostara::BitImage page =
        printPage(line + line + line,
                  {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 8, .dpi = 150, .widthInches = 40})
            .image;
    EXPECT_EQ(neededPreparation(page).across, 2);
    // The added rows are blank. The page now has 50 million pixels, and doubling it both ways
    // would make 200 million.
    page.height = 200'000'000 / 4 / page.width;
    page.rows.resize(size_t(page.height) * size_t(page.bytesPerRow));
    EXPECT_EQ(neededPreparation(page).across, 1);
}

// Slanting scratches reach into the corners that round letters leave free.
TEST(PagePreparation, LettersStayWholeWhereDirtGoes) {
    constexpr int length = 6;
    std::string text;
    for (int i = 0; i < 12; ++i) text += "some roses grow once more across a warm green moor\n";
    const hostara::BitImage clean = printPage(text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
    hostara::BitImage dirty = clean;
    // The seed is fixed, so the scratches are the same in every run.
    std::mt19937 random(5);
    for (int i = 0; i < 6000; ++i) {
        const int left = int(random() % unsigned(clean.width)), top = int(random() % unsigned(clean.height - length));
        bool isFree = left + length < clean.width;
        // The band checked is one pixel wider than the scratch on each side and at both ends. A
        // scratch therefore touches neither a letter nor another scratch, and none can count as
        // part of a letter.
        for (int k = -1; k <= length; ++k)
            for (int x = left + k - 1; x <= left + k + 1; ++x) isFree = isFree && !isInk(dirty, x, top + k);
        for (int k = 0; isFree && k < length; ++k) setInk(dirty, left + k, top + k);
    }
    const PagePreparation preparation = neededPreparation(dirty);
    ASSERT_TRUE(preparation.solid);
    for (int y = 0; y < clean.height; ++y)
        for (int x = 0; x < clean.width; ++x)
            ASSERT_TRUE(isInk(*preparation.solid, x, y) || !isInk(clean, x, y)) << x << ',' << y;
}

TEST(PagePreparation, TheStripOfANeighbouringPageGoes) {
    const hostara::BitImage print =
        printPage(sampleText, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
    hostara::BitImage scan = sideBySide(print, print);
    // Only the width is cut, to at most 300 columns beyond the first page and a multiple of 32.
    // The rows keep their length in bytes, so the pixels stay where they are.
    scan.width = (print.width + 300) / 32 * 32;
    std::optional<hostara::BitImage> alone = withoutNeighbourPage(scan, findLetters(scan));
    ASSERT_TRUE(alone);
    for (int y = 0; y < scan.height; ++y)
        for (int x = 0; x < scan.width; ++x) ASSERT_EQ(isInk(*alone, x, y), isInk(print, x, y)) << x << ',' << y;
    // A second pass over the result must find nothing more to cut.
    EXPECT_FALSE(withoutNeighbourPage(*alone, findLetters(*alone)));
}
