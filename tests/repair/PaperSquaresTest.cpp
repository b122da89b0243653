#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

using namespace hostara;

namespace {

void drawSquares(BitImage& image, int side) {
    constexpr int thickness = 2;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if (x % side < thickness || y % side < thickness) setInk(image, x, y);
}

}

TEST(PaperSquares, LeaveThePrintThatTheyTieTogether) {
    const TypeSetting typeface{.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"};
    std::string text;
    for (int i = 0; i < 12; ++i) text += "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    const BitImage clean = printPage(text, typeface).image;
    BitImage page = clean;
    drawSquares(page, 59);
    const std::optional<BitImage> freed = withoutSquares(page, findLetters(page));
    ASSERT_TRUE(freed);
    int wrong = 0, ink = 0;
    for (int y = 0; y < clean.height; ++y)
        for (int x = 0; x < clean.width; ++x) {
            wrong += isInk(*freed, x, y) != isInk(clean, x, y);
            ink += isInk(clean, x, y);
        }
    EXPECT_LT(20 * wrong, ink);

    BitImage pale = clean; // every third line breaks, as if print stood on it
    drawSquares(pale, 59);
    for (int y = 59; y + 1 < pale.height; y += 177)
        for (int x = 0; x < pale.width; x += 59)
            for (int i = 20; i < 40; ++i)
                for (const int row : {y, y + 1}) clearInk(pale, x + i, row);
    EXPECT_TRUE(withoutSquares(pale, findLetters(pale)));

    BitImage puzzle = printPage(std::string(20, '\n') + "Across and down\n", typeface).image;
    drawSquares(puzzle, 59);
    EXPECT_FALSE(withoutSquares(puzzle, findLetters(puzzle))) << "the lines hold hardly any letters";
}
