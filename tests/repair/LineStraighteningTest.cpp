#include "repair/PageRepair.h"
#include <gtest/gtest.h>

namespace {

constexpr int letterHeight = 20, letterPitch = 18, linePitch = 40, columnLetters = 40, columnPitch = 800;

// Two columns of text; the lines of the right one stand between those of the left one. They rise by a row every so many
// columns, or are level at 0.
PrintedLetters twoColumns(int columnsPerRow) {
    PrintedLetters letters{.boxes = {}, .marks = {}, .height = letterHeight};
    for (int column = 0; column < 2; ++column)
        for (int line = 0; line < 20; ++line)
            for (int i = 0; i < columnLetters; ++i) {
                const int left = 40 + column * columnPitch + i * letterPitch;
                const int top = 100 + line * linePitch + column * 12 - (columnsPerRow ? left / columnsPerRow : 0);
                letters.boxes.push_back(
                    {.left = left, .top = top, .right = left + 13, .bottom = top + letterHeight - 1});
            }
    return letters;
}

hostara::BitImage emptyPage() {
    hostara::BitImage page;
    page.width = 1640;
    page.height = 1000;
    return page;
}

}

TEST(LineStraightening, LevelColumnsStayWhereTheyAre) {
    EXPECT_TRUE(levellingShifts(twoColumns(0), emptyPage()).empty());
}

TEST(LineStraightening, SlantingLinesBecomeLevel) {
    const std::vector<int> shifts = levellingShifts(twoColumns(50), emptyPage());
    ASSERT_FALSE(shifts.empty());
    EXPECT_NEAR(shifts[700] - shifts[100], 12, 3);
}
