/*
 * Lays print on patterns of dots and checks when withSolidScreens fills them. Under light letters
 * the ground must become black with the letters left white; under dark letters it must stay as it
 * is. The patterns are functions of the pixel's place, which onScreen asks wherever the print has
 * no ink. The right result for light letters is the negative of the print, so the tests count
 * pixels that still agree with it.
 */
#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace hostara;

namespace {

enum class Letters { Light, Dark };

// A chequerboard of 3 by 3 squares, half of it black.
bool isSquare(int x, int y) { return (x % 6 < 3) == (y % 6 < 3); }
// Black with one white hole in each 6 by 6 cell. Holes are single pixels, but 2 by 2 in every
// fourth row of cells, so the ground is not even.
bool isBesideHole(int x, int y) {
    const int side = y / 6 % 4 ? 1 : 2;
    return x % 6 >= side || y % 6 >= side;
}
// Upright strokes two columns wide and eight rows high, with one white pixel between them both
// ways.
bool isShortStroke(int x, int y) { return x % 3 != 1 && y % 9 != 4; }
// Above row 240 only one pixel in 16 is white; below it, only every third is black, in slanting
// lines.
bool isOfTwoGreys(int x, int y) { return y < 240 ? x % 4 || y % 4 : (x + y) % 3 == 0; }

// Dots one column wide and two rows high, one pixel in eight black.
bool isOfLightGrey(int x, int y) { return x % 4 == 1 && y % 4 < 2; }
// Three in eight are black: every other pixel, less each fourth column.
bool isOfMiddleGrey(int x, int y) { return x % 4 && (x + y) % 2 == 0; }

// A screen with the letters of the page on it
BitImage onScreen(const BitImage& print, Letters letters, bool (*isDot)(int x, int y) = isSquare) {
    BitImage page = print;
    std::ranges::fill(page.rows, uint8_t(0));
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if (isInk(print, x, y) ? letters == Letters::Dark : isDot(x, y)) setInk(page, x, y);
    return page;
}

}

TEST(GreyScreens, BecomeSolidUnderLightPrint) {
    const BitImage heading = printPage("Bread from the Lighthouse\n",
                                       {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14})
                                 .image;
    // Its letters fill most of the rows that they stand in.
    const BitImage wideLine = printPage("Garden on season has theatre are report. Window were ferry\n",
                                        {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", .points = 12})
                                  .image;
    for (const BitImage& print : {heading, wideLine}) {
        // Neither the bare print nor dark letters on the chequerboard have anything to fill.
        EXPECT_FALSE(withSolidScreens(print));
        EXPECT_FALSE(withSolidScreens(onScreen(print, Letters::Dark)));
        for (const auto isDot : {isSquare, isBesideHole, isShortStroke, isOfTwoGreys}) {
            const std::optional<BitImage> solid = withSolidScreens(onScreen(print, Letters::Light, isDot));
            ASSERT_TRUE(solid);
            int wrong = 0, letters = 0;
            for (int y = 0; y < print.height; ++y)
                for (int x = 0; x < print.width; ++x) {
                    letters += isInk(print, x, y);
                    // Equal means a mistake here: a letter that was filled, or a spot of ground
                    // that stayed white.
                    wrong += isInk(print, x, y) == isInk(*solid, x, y);
                }
            EXPECT_LT(wrong, letters / 5);
        }
    }
}

// The white between the lines passed for letters, and the ground became black.
TEST(GreyScreens, StayAsLightAsTheyAreUnderDarkPrint) {
    std::string text;
    for (int line = 0; line < 4; ++line) text += "Garden on season has theatre are report. Window were ferry with it\n";
    const BitImage print =
        printPage(text,
                  {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", .points = 12, .dpi = 200, .leading = 1})
            .image;
    for (const auto isDot : {isOfLightGrey, isOfMiddleGrey})
        EXPECT_FALSE(withSolidScreens(onScreen(print, Letters::Dark, isDot)));
}

TEST(GreyScreens, BecomeSolidAboveFramesOfDots) {
    const BitImage bar = onScreen(printPage("Bread from the Lighthouse\n",
                                            {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14})
                                      .image,
                                  Letters::Light);
    BitImage page = bar;
    page.height *= 4;
    // The rows added are white; the loop then draws a frame of dots 12 pixels wide down both sides
    // and along the bottom, joined to the bar above.
    page.rows.resize(4 * bar.rows.size());
    for (int y = bar.height; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if ((x < 12 || x >= page.width - 12 || y >= page.height - 12) && isSquare(x, y)) setInk(page, x, y);
    EXPECT_TRUE(withSolidScreens(page));
}

// The last rows of many tables: either print was lost with the other's ground.
TEST(GreyScreens, BecomeSolidBesideLighterOnesWithDarkPrint) {
    const BitImage print = printPage("Bread from the Lighthouse\n",
                                     {.font = "/usr/share/fonts/truetype/paratype/PTS75F.ttf", .points = 14})
                               .image;
    BitImage page = onScreen(print, Letters::Dark, isOfLightGrey);
    const BitImage total = onScreen(print, Letters::Light, isBesideHole);
    // Both parts come from the same print and so have rows of equal length, which lets the second
    // be appended below the first.
    page.rows.insert(page.rows.end(), total.rows.begin(), total.rows.end());
    page.height += total.height;
    const std::optional<BitImage> solid = withSolidScreens(page);
    ASSERT_TRUE(solid);
    int wrong = 0, letters = 0, dots = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            letters += isInk(print, x, y);
            // The lower part begins print.height rows down and should be the negative of the
            // print.
            wrong += isInk(print, x, y) == isInk(*solid, x, y + print.height);
            dots += !isInk(print, x, y) && isInk(*solid, x, y);
        }
    EXPECT_LT(wrong, letters / 5);
    // The upper ground is one eighth black as drawn, which is within the limit of a fifth; filled,
    // it would be far beyond it.
    EXPECT_LT(dots, print.width * print.height / 5);
}

TEST(GreyScreens, AreNotSeenInThinLightPrintOnBlack) {
    const std::string line = "Bread from the lighthouse is sold at the harbour office on all days but Sundays\n";
    BitImage page = printPage("OPENING HOURS\n" + line + line + line,
                              {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .points = 10})
                        .image;
    // Turns the whole page to white letters on solid black, which has no dots to close.
    for (uint8_t& pixels : page.rows) pixels = uint8_t(~pixels);
    EXPECT_FALSE(withSolidScreens(page));
}

// Letters that fill much of the screen were taken for white between its dots.
TEST(GreyScreens, LeaveLinesOfLightPrintOpen) {
    const std::string line = "Bread from the lighthouse is sold at the harbour office on all days but Sundays\n";
    const BitImage print = printPage(line + line + line + line + line + line,
                                     {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .points = 11})
                               .image;
    BitImage page = print;
    // Letters and every third slanting line become white and all else black, so the ground is two
    // thirds black, and the lines of white run up to the letters.
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x) (isInk(print, x, y) || (x + y) % 3 == 0 ? clearInk : setInk)(page, x, y);
    const std::optional<BitImage> solid = withSolidScreens(page);
    ASSERT_TRUE(solid);
    int filled = 0, letters = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            letters += isInk(print, x, y);
            filled += isInk(print, x, y) && isInk(*solid, x, y);
        }
    // Less than a twentieth of the letters' pixels may turn black; the ground is not measured
    // here.
    EXPECT_LT(filled, letters / 20);
}
