/*
 * Checks that Zone_CheckZoneText accepts pages of text, level or slanted, and even a single line,
 * but rejects a page of blots. Each case sets up a page first and then asks about an outline
 * around all of it.
 */
#include "fragments/strips/ZoneText.h"

#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Takes its size from Eng_Page() at the moment of the call, so the page must be set up before. The
// corners are pixels inside the page, hence the - 1.
Outline wholePage() {
    const int right = Eng_Page().width - 1, bottom = Eng_Page().height - 1;
    Outline outline;
    outline.box = wholeOf(Eng_Page());
    outline.corners = {{0, 0}, {right, 0}, {right, bottom}, {0, bottom}};
    return outline;
}

// Blots of many sizes, as the dark parts of a photo leave them
TypesetImage blots(int width, int height) {
    TypesetImage image{width, height, std::vector<uint8_t>(size_t(width) * size_t(height))};
    std::mt19937 random(1);
    for (int i = 0; i < 4000; ++i) {
        const int size = 4 + int(random() % 40), x = int(random() % unsigned(width - size)),
                  y = int(random() % unsigned(height - size));
        // Squares of 4 to 43 pixels. Their first row and column are solid, as the product is 0
        // there; further in, the remainder leaves holes.
        for (int row = y; row < y + size; ++row)
            for (int column = x; column < x + size; ++column)
                if ((row - y) * (column - x) % 7 < 4) image.lines[size_t(row) * size_t(width) + size_t(column)] = 1;
    }
    return image;
}

}

TEST(ZoneText, IsToldFromPictures) {
    TypesetPage text;
    text.addText(60, 760, 11, 14, TypesetPage::Roman, 85, 600);
    for (const double degrees : {0.0, 2.0}) {
        // Has to stay in scope during the check, which works on the current page.
        const PageForTest page(text.render(300, degrees), 300);
        EXPECT_TRUE(Zone_CheckZoneText(wholePage())) << degrees;
    }
    TypesetPage word;
    word.addLine(60, 760, 11, TypesetPage::Sans, "Figure 12: The harbour");
    TypesetPage marks; // so large that they are no specks
    marks.addLine(60, 760, 24, TypesetPage::Bold, "The harbour - seen from the pier . . . 12");
    for (const TypesetPage* line : {&word, &marks}) {
        const PageForTest page(line->render(300), 300);
        EXPECT_TRUE(Zone_CheckZoneText(wholePage()));
    }
    const PageForTest page(blots(1500, 1000), 300);
    EXPECT_FALSE(Zone_CheckZoneText(wholePage()));
}
