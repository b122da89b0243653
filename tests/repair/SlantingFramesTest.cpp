#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TimeLimit.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace hostara;

namespace {

void paintFrame(BitImage& image, int left, int top, int right, int bottom) {
    constexpr int thickness = 6;
    const auto isFrame = [=](int x, int y) {
        return std::min(x - left, right - x) < thickness || std::min(y - top, bottom - y) < thickness;
    };
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x)
            if (isFrame(x, y)) setInk(image, x, y);
}

}

TEST(SlantingFrames, FreeTheTextThatTheyCross) {
    std::string text;
    for (int i = 0; i < 12; ++i) text += "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    BitImage clean = printPage(text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
    const size_t letters = findLetters(clean).boxes.size();

    BitImage page = tilted(clean, 8);
    paintFrame(page, page.width / 4, page.height / 4, 3 * page.width / 4, 3 * page.height / 4);
    page = tilted(page, -8); // the text is level again
    std::optional<BitImage> freed = withoutSlantingFrames(page, findLetters(page));
    ASSERT_TRUE(freed);
    EXPECT_LT(findLetters(page).boxes.size(), letters * 94 / 100);
    EXPECT_GT(findLetters(*freed).boxes.size(), letters * 97 / 100);

    BitImage table = clean;
    paintFrame(table, 10, clean.height / 4, clean.width - 10, clean.height / 2);
    EXPECT_FALSE(withoutSlantingFrames(table, findLetters(table)));
}

// Drawings have masses of them: none may cost as much as the whole frame.
TEST(SlantingFrames, ManyStrokesInAFrameTakeNoTime) {
    constexpr int rows = 9, columns = 15, strokeHeight = 150;
    std::string text;
    for (int i = 0; i < 40; ++i) text += "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    BitImage page =
        printPage(text + std::string(40, '\n'), {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
    paintFrame(page, 10, 10, page.width - 10, page.height - 10);
    for (int i = 0; i < rows * columns; ++i)
        for (int y = 0; y < strokeHeight; ++y)
            for (int x = 0; x < 6; ++x)
                setInk(page, 50 + i % columns * 135 + y * 7 / 8 + x, page.height - 50 - (i / columns + 1) * 160 + y);
    const PrintedLetters letters = findLetters(page);
    const TimeLimit halfASecond(0.5);
    EXPECT_FALSE(withoutSlantingFrames(page, letters));
    EXPECT_TRUE(halfASecond.isKept());
}

TEST(SlantingFrames, HatchingTakesNoTime) {
    BitImage page;
    page.width = 1600;
    page.height = 900;
    page.bytesPerRow = page.width / 8;
    page.xDpi = page.yDpi = 300;
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if ((x + y) % 8 < 3) setInk(page, x, y);
    const PrintedLetters letters = findLetters(page);
    const TimeLimit oneSecond(1);
    EXPECT_FALSE(withoutSlantingFrames(page, letters));
    EXPECT_TRUE(oneSecond.isKept());
}
