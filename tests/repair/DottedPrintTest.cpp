/*
 * Checks withoutDots from both sides: grounds of dots must go, letters made of dots must be
 * joined, and plain print must stay as it is. Most tests keep the bare print, lay a pattern over a
 * copy and compare the result with both, pixel by pixel. Ink outside the print is ground that was
 * left, and print without ink is a letter that was damaged. Where some loss is allowed, the limits
 * are shares of the dots or of the letters' ink.
 */
#include "pages/SampleText.h"
#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/ScannedPage.h"

#include <gtest/gtest.h>

using namespace hostara;

// Words that touched the next line once gaps were closed passed for large letters of dots, and became blots.
TEST(DottedPrint, IsNotSeenInSmallBrokenPrint) {
    for (const double threshold : {0.5, 0.55, 0.6, 0.65}) {
        const BitImage print = scannedPage(
            printPage(sampleText, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf",
                                   .points = 9,
                                   .dpi = 240,
                                   .widthInches = 2.3,
                                   .leading = 1.15})
                .image,
            {.blur = 0.2, .noise = 0, .threshold = threshold});
        // No value means that the page stays as it is, which counts as no added ink. Taking ink
        // away would pass here too, as the loop counts only pixels that turned black.
        const BitImage result = withoutDots(print).value_or(print);
        int added = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) added += isInk(result, x, y) && !isInk(print, x, y);
        EXPECT_EQ(added, 0) << threshold;
    }
}

// Its lines closed up to a block that passed for a grey ground, and was lost.
TEST(DottedPrint, IsNotSeenInTinyPrint) {
    const std::string fonts = "/usr/share/fonts/truetype/";
    // The letters are tiny: 9 points at 96 dpi make an em of 9 / 72 * 96 = 12 pixels, at 120 dpi
    // 15.
    for (const TypeSetting& setting : {TypeSetting{fonts + "liberation2/LiberationMono-Regular.ttf", 9, 96, 6, 1},
                                       TypeSetting{fonts + "liberation2/LiberationSerif-Regular.ttf", 9, 120, 6, 1.15},
                                       TypeSetting{fonts + "dejavu/DejaVuSans.ttf", 10, 96, 6, 1.3}})
        EXPECT_FALSE(withoutDots(printPage(sampleText, setting).image)) << setting.font;
}

TEST(DottedPrint, LosesTheGroundThatItStandsOn) {
    const BitImage print =
        printPage(sampleText, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf"}).image;
    // Squares of side pixels repeat every step pixels, so the first three grounds are 9/36, 9/25
    // and 16/36 black. The last has single pixels, and one in 25 of them is missing.
    constexpr struct { int side, step, toNextHole; } grounds[] = {{3, 6, 0}, {3, 5, 0}, {4, 6, 0}, {1, 5, 5}};
    for (const auto& [side, step, toNextHole] : grounds) {
        const auto isHole = [&](int x, int y) {
            // A ground without holes has 0 here, and the test for it must come first to keep the
            // remainders from dividing by zero.
            return toNextHole && x / step % toNextHole == 0 && y / step % toNextHole == 0;
        };
        BitImage onGrey = print;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x)
                if (x % step < side && y % step < side && !isHole(x, y)) setInk(onGrey, x, y);
        // If no ground is found, left equals dots and the first expectation below fails, so a
        // missing value needs no check of its own.
        const BitImage result = withoutDots(onGrey).value_or(onGrey);
        int dots = 0, left = 0, lost = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) {
                dots += isInk(onGrey, x, y) && !isInk(print, x, y);
                left += isInk(result, x, y) && !isInk(print, x, y);
                lost += isInk(print, x, y) && !isInk(result, x, y);
            }
        EXPECT_LT(5 * left, dots) << side << " in " << step; // some touch the letters
        // The loss is measured against the dots, not the letters: one pixel of print may go for
        // more than 1000 of ground.
        EXPECT_LT(1000 * lost, dots) << side << " in " << step;
    }
}

// They were joined instead, and the bar became black.
TEST(DottedPrint, LosesDotsThatTouch) {
    const BitImage print =
        printPage("Opening hours\n", {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14}).image;
    BitImage onGrey = print;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x)
            if ((2 * x + 3 * y) % 7 < 3) setInk(onGrey, x, y);
    const std::optional<BitImage> result = withoutDots(onGrey);
    ASSERT_TRUE(result);
    int letters = 0, wrong = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            letters += isInk(print, x, y);
            // Counts both ground that stayed and print that went, so neither joining the dots nor
            // dropping the letters can pass.
            wrong += isInk(*result, x, y) != isInk(print, x, y);
        }
    EXPECT_LT(wrong, letters / 4);
}

TEST(DottedPrint, LosesLargerDotsOfFineScans) {
    const BitImage print =
        printPage("Opening hours\n", {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14}).image;
    BitImage onGrey = print;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x)
            if (x % 8 < 6 && y % 4 < 2) setInk(onGrey, x, y);
    const std::optional<BitImage> result = withoutDots(onGrey);
    ASSERT_TRUE(result);
    int dots = 0, left = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            dots += isInk(onGrey, x, y) && !isInk(print, x, y);
            left += isInk(*result, x, y) && !isInk(print, x, y);
        }
    EXPECT_LT(5 * left, dots);
}

TEST(DottedPrint, LosesBarsButNotLettersOfTheSameHeight) {
    const BitImage print =
        printPage("Opening hours\n", {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14}).image;
    constexpr int top = 155, bottom = 205; // around the line
    BitImage onBar = print, ofDots = print;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            // The bar is 51 rows high and has one black pixel in each 4 by 4, while the letters on
            // it stay solid.
            if (y >= top && y <= bottom && x % 4 == 0 && y % 4 == 0) setInk(onBar, x, y);
            // Clearing every third column and row leaves the letters as dots of 2 by 2, one pixel
            // apart, with no ground around them.
            if (x % 3 == 2 || y % 3 == 2) clearInk(ofDots, x, y);
        }
    // Dots of the bar have to vanish, those of the letters have to grow together, though both fill
    // about the same height.
    const std::optional<BitImage> withoutBar = withoutDots(onBar), joined = withoutDots(ofDots);
    ASSERT_TRUE(withoutBar && joined);
    int letters = 0, left = 0, lost = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            letters += isInk(print, x, y);
            left += isInk(*withoutBar, x, y) && !isInk(print, x, y);
            lost += isInk(print, x, y) && !isInk(*joined, x, y);
        }
    EXPECT_LT(left, letters / 10);
    EXPECT_LT(lost, letters / 10);
}

TEST(DottedPrint, KeepsItsStopsOnLightGrey) {
    const BitImage print = printPage("Balance 2,940.72 and 3,283.31\n",
                                     {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .points = 9, .dpi = 200})
                               .image;
    // Each phase moves the grid one pixel right and down, so that the stops and commas meet its
    // dots in four different ways.
    for (int phase = 0; phase < 4; ++phase) { // a dot may touch the stop
        BitImage onGrey = print;
        for (int y = phase; y < print.height; y += 4)
            for (int x = phase; x < print.width; x += 4) setInk(onGrey, x, y);
        const std::optional<BitImage> result = withoutDots(onGrey);
        ASSERT_TRUE(result);
        int lost = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) lost += isInk(print, x, y) && !isInk(*result, x, y);
        // Not one pixel may go: at this size a stop is so small that even a slight loss would
        // matter to the figures.
        EXPECT_EQ(lost, 0) << phase;
    }
}
