/*
 * Prints text into bitmaps, strews square specks over them and compares amounts of ink before and
 * after withoutDirt. The helper cleaned finds the letters first, since withoutDirt judges the page
 * by them. A page without specks must give no value at all. A dirty one must give a page whose ink
 * comes close to that of the print it was made from.
 */
#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <bit>
#include <random>

using namespace hostara;

namespace {

constexpr const char* font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf";

int inkOf(const BitImage& image) {
    int ink = 0;
    for (const uint8_t byte : image.rows) ink += std::popcount(byte);
    return ink;
}

std::optional<BitImage> cleaned(BitImage image) {
    const PrintedLetters letters = findLetters(image);
    return withoutDirt(image, letters);
}

BitImage printedAt(int dpi) {
    const std::string text = "The ferry to Marrow Island leaves at nine. Dogs ride free, pianos do not ...... 12\n"
                             "In the tea room, until the next one ..................... 14\n";
    return printPage(text, {.font = font, .dpi = dpi}).image;
}

// The seed is fixed, so each run strews the same specks. Corners are drawn from 0 to width - side
// - 1, which keeps the square inside the page but needs a page larger than side both ways.
BitImage withSpecks(BitImage image, int count, int side) {
    std::mt19937 random(5);
    for (int i = 0; i < count; ++i) {
        const int left = int(random() % unsigned(image.width - side)),
                  top = int(random() % unsigned(image.height - side));
        for (int y = top; y < top + side; ++y)
            for (int x = left; x < left + side; ++x) setInk(image, x, y);
    }
    return image;
}

}

TEST(DirtRemoval, TakesSpecksButNoFullStops) {
    for (const int dpi : {200, 300, 600}) {
        const BitImage clean = printedAt(dpi);
        EXPECT_FALSE(cleaned(clean)) << dpi;
        EXPECT_FALSE(cleaned(tilted(clean, 1))) << dpi;

        // Specks grow with the resolution: 1 pixel a side at 200 dpi, 2 at 300 and 4 at 600.
        const BitImage dirty = withSpecks(clean, 400, dpi / 150);
        const std::optional<BitImage> result = cleaned(dirty);
        ASSERT_TRUE(result) << dpi;
        // Measured rather than taken as count times side squared, because specks that fall on
        // letters or on each other add less ink.
        const int dirt = inkOf(dirty) - inkOf(clean);
        EXPECT_LT(inkOf(*result) - inkOf(clean), dirt / 10) << dpi; // what touches letters stays
        EXPECT_GE(inkOf(*result), inkOf(clean)) << dpi;
    }
}

TEST(DirtRemoval, TakesSpecksThatOutnumberTheLetters) {
    std::string text;
    for (int i = 0; i < 12; ++i) text += "The ferry to Marrow Island leaves at nine. Dogs ride free.\n\n";
    BitImage clean = printPage(text, {.font = font}).image;
    // The height must change before the resize, which derives its size from it. The bytes added
    // are zero and thus white.
    clean.height += 2000; // white
    clean.rows.resize(size_t(clean.height) * size_t(clean.bytesPerRow));
    // One speck of 25 pixels to every 100 of the page: many overlap and grow into clusters.
    const BitImage dirty = withSpecks(clean, clean.width * clean.height / 100, 5);
    const std::optional<BitImage> result = cleaned(dirty);
    ASSERT_TRUE(result);
    EXPECT_LT(3 * (inkOf(*result) - inkOf(clean)), 2 * (inkOf(dirty) - inkOf(clean))); // clusters stay
}

TEST(DirtRemoval, LeavesLettersBesideLargeFigures) {
    // Beside the small letters stand bars 25 columns wide and 150 rows high, with 50 white rows
    // below each.
    BitImage page = printPage("v\n\nv\n\nv\n\nv\n\nv\n\nv\n\nv\n\nv\n\nv\n\nv", {.font = font}).image;
    for (int left = 500; left < page.width - 100; left += 100)
        for (int y = 0; y < page.height; ++y)
            for (int x = left; x < left + 25 && y % 200 < 150; ++x) setInk(page, x, y);
    EXPECT_FALSE(cleaned(page));
}

// Typed with blanks, the dots of a leader stand more than two letters' heights apart.
TEST(DirtRemoval, LeavesTypedLeaders) {
    std::string text;
    for (const char* name : {"oats", "sorrow", "some wine", "more roses", "cream", "sum"})
        text += std::string(name) + " . . . . . . . . . . . . . . . . 61.63\n";
    EXPECT_FALSE(
        cleaned(printPage(text, {.font = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf"}).image));
}

// Some of its dots are a pixel wider than those around them.
TEST(DirtRemoval, LeavesLeadersWithUnevenDots) {
    // Dots 0, 8, 16 and so on are 6 columns wide, the others 5, while their left edges stay 14
    // apart.
    constexpr int step = 14, side = 5, every = 8;
    BitImage page = printPage("Hash\n\nSign\n\nKeys\n\nMore\n\nSums", {.font = font}).image;
    for (int top = 185; top < page.height - 150; top += 115)
        for (int i = 0; i < 100; ++i)
            for (int y = top; y < top + side; ++y)
                for (int x = 0; x < side + (i % every == 0); ++x) setInk(page, 330 + step * i + x, y);
    EXPECT_FALSE(cleaned(page));
}
