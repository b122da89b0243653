/*
 * Prints text with one pixel per needle, enlarges it into the dots of a printer and checks that
 * dotDistance finds the distance of the dots downwards. Pages in ordinary fonts, drawn letters,
 * grey pictures and regular points must give 0, even where their strokes or points recur at one
 * distance.
 */
#include "host/DotDistance.h"

#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>

using namespace hostara;

namespace {

const std::string fourLines = "The ferry leaves at nine.\nDogs ride free.\nPianos do not.\nCats may sleep on deck.\n",
                  text = fourLines + fourLines + fourLines;

// As needles strike it, each at its place of the small page
BitImage inDots(const BitImage& needles, double across, double down, int dot) {
    // The dot is added to the size because the last needle starts before width * across and
    // reaches dot pixels on. Fractions of a place are cut off, so at 2.78 the needles stand at 0,
    // 2, 5 and 8, in steps of 2 and 3 pixels.
    BitImage page{.width = int(needles.width * across) + dot, .height = int(needles.height * down) + dot};
    page.bytesPerRow = 4 * ((page.width + 31) / 32);
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    for (int y = 0; y < needles.height; ++y)
        for (int x = 0; x < needles.width; ++x)
            if (isInk(needles, x, y))
                for (int i = 0; i < dot * dot; ++i) setInk(page, int(x * across) + i % dot, int(y * down) + i / dot);
    return page;
}

}

TEST(DotDistance, IsThatOfTheNeedles) {
    const BitImage needles =
        printPage(text, {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", .points = 12, .dpi = 72}).image;
    // Each row holds the distance across, the distance down and the side of a dot. The third tells
    // the two distances apart: 5 across and 4 down must give 4. Fractions are rounded, so 2.78
    // gives 3 and 5.56 gives 6.
    constexpr double printers[][3] = {{3, 3, 2}, {4, 4, 3},       {5, 4, 3},      {6, 6, 3},
                                      {7, 6, 5}, {2.78, 2.78, 1}, {5.56, 5.56, 5}};
    for (const auto& [across, down, dot] : printers) {
        EXPECT_EQ(dotDistance(inDots(needles, across, down, int(dot))), std::lround(down)) << across << ' ' << dot;
    }
}

TEST(DotDistance, IsNotFoundInOtherPrint) {
    for (const char* font : {"paratype/PTF55F.ttf", "dejavu/DejaVuSans.ttf", "dejavu/DejaVuSansMono.ttf"})
        for (const int dpi : {100, 135, 150, 300}) { // strokes of tiny letters stand at one distance, too
            BitImage page =
                printPage(text, {.font = std::string("/usr/share/fonts/truetype/") + font, .points = 10, .dpi = dpi})
                    .image;
            EXPECT_EQ(dotDistance(page), 0) << font << ' ' << dpi;
            // The second round draws on the same page as the first. 9 of every 25 pixels become
            // black.
            for (const int part : {3, 1}) { // a grey picture above the text, then all over it
                for (int y = 0; y < page.height / part; ++y)
                    for (int x = 0; x < page.width; ++x)
                        if (x % 5 < 3 && y % 5 < 3) setInk(page, x, y);
                EXPECT_EQ(dotDistance(page), 0) << font << ' ' << dpi;
            }
        }
}

// Where letters are fitted to pixels, the strokes of an e and the tops of tall letters may stand at one distance.
TEST(DotDistance, IsNotThatOfStrokesInCrispPrint) {
    constexpr int pitch = 8, stroke = 3, width = 14, across = 18, down = 6 * pitch;
    BitImage page{.width = 60 * across, .height = 20 * down, .bytesPerRow = 60 * across / 8};
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x) {
            const int row = y % down / pitch, column = x % across;
            // Strokes fill 3 of every 8 pixel rows, so they recur at one distance, as dots would.
            // Tall letters have them in rows 0 to 3, the others in 1 to 3, and the stem ends where
            // the last stroke begins.
            const int first = x / across % 2, last = 3; // every other letter is tall
            const bool isStroke = y % pitch < stroke, isStem = column < stroke && row < last;
            if (column < width && row >= first && row <= last && (isStroke || isStem)) setInk(page, x, y);
        }
    EXPECT_EQ(dotDistance(page), 0);
}

TEST(DotDistance, IsNotThatOfAGreyGroundBesideText) {
    const BitImage print =
        printPage(text + text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 10, .dpi = 200})
            .image;
    for (const int distance : {5, 6, 8}) {
        BitImage page = print;
        for (int y = 0; y < page.height; y += distance)
            for (int x = page.width * 3 / 4; x < page.width; x += distance) setInk(page, x, y);
        EXPECT_EQ(dotDistance(page), 0) << distance;
    }
    constexpr int barHeight = 6, fromBarToBar = 18; // in dots; letters are no higher
    for (const int distance : {3, 4}) {
        BitImage page = print;
        // Rows 0 to 5 of every 18 get points: at distance 4 a bar has them from y = 0 to 20, and
        // the next bar begins at 72.
        for (int row = 0; row * distance < page.height; ++row)
            for (int x = 0; row % fromBarToBar < barHeight && x < page.width; x += distance)
                setInk(page, x, row * distance);
        EXPECT_EQ(dotDistance(page), 0) << "bars, " << distance;
    }
}
