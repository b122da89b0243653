/*
 * Sets out letters by arithmetic, in lines of known slope, and checks how they are levelled. The
 * tests of levellingShifts pass only boxes and the size of a page, while withParallelLines also
 * gets rows of pixels. The last test draws its letters, finds them, levels the page and finds them
 * again to see whether each line ends in nearly the same row.
 */
#include "repair/PageRepair.h"
#include <gtest/gtest.h>

#include <map>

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
                // At 50 columns a row, a letter at column 840 stands 16 rows higher than on a
                // level line. The 12 rows added for the right column put its lines between those
                // of the left. The check for 0 guards the division.
                const int top = 100 + line * linePitch + column * 12 - (columnsPerRow ? left / columnsPerRow : 0);
                letters.boxes.push_back(
                    {.left = left, .top = top, .right = left + 13, .bottom = top + letterHeight - 1});
            }
    return letters;
}

// Has a size but no pixels; a test that needs pixels sets bytesPerRow and rows itself.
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
    // There is a shift for each column. Over 600 columns the lines rise by 600 / 50 = 12 rows, so
    // the right end must go down that much further.
    EXPECT_NEAR(shifts[700] - shifts[100], 12, 3);
}

// Lines of a book page that waver on their own would only be bent anew.
TEST(LineStraightening, OnlyAClearFanIsEvenedOut) {
    for (const double waver : {0.0, 0.01, 0.025}) {
        constexpr int lines = 40, linesLetters = 80;
        PrintedLetters letters{.boxes = {}, .marks = {}, .height = letterHeight};
        for (int line = 0; line < lines; ++line)
            for (int i = 0; i < linesLetters; ++i) {
                const int left = 40 + i * letterPitch;
                // Slopes run evenly from -0.05 to nearly 0.05 down the page, and every three lines
                // the waver is taken off, left out and added. At the last letter, near column
                // 1462, 0.01 moves a line by some 15 rows, but 0.025 by some 36, almost the
                // distance of 40 between lines.
                const double slope = 0.1 * (line - lines / 2) / lines + (line % 3 - 1) * waver;
                const int top = 100 + line * linePitch + int(slope * left);
                letters.boxes.push_back(
                    {.left = left, .top = top, .right = left + 13, .bottom = top + letterHeight - 1});
            }
        hostara::BitImage page = emptyPage();
        page.height = 200 + lines * linePitch;
        page.bytesPerRow = (page.width + 7) / 8;
        // Stays white, since the letters are passed separately.
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        EXPECT_EQ(withParallelLines(page, letters).has_value(), waver < 0.02) << waver;
    }
}

// The lines of a page photographed from the side draw apart, and rise as well.
TEST(LineStraightening, LinesOfAFanBecomeLevel) {
    constexpr int lines = 30, linesLetters = 80;
    hostara::BitImage page = emptyPage();
    page.height = 1600;
    page.bytesPerRow = (page.width + 31) / 32 * 4;
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    for (int line = 0; line < lines; ++line)
        for (int i = 0; i < linesLetters; ++i) {
            const int left = 40 + i * letterPitch;
            // From -0.07 for the first line to about 0.027 for the last: a fan that also rises as
            // a whole.
            const double slope = 0.1 * (line - lines / 2) / lines - 0.02;
            const int top = 200 + line * linePitch + int(slope * left);
            for (int y = top; y < top + letterHeight; ++y)
                for (int x = left; x < left + 13; ++x)
                    page.rows[size_t(y * page.bytesPerRow + x / 8)] |= uint8_t(0x80 >> x % 8);
        }
    std::optional<hostara::BitImage> level = withParallelLines(page, findLetters(page));
    ASSERT_TRUE(level);
    const std::vector<Box> letters = findLetters(*level).boxes;
    // All 2400 letters must be found again, so none was lost, split or joined to another.
    ASSERT_EQ(letters.size(), size_t(lines * linesLetters));
    std::map<int, int> ends; // letters that end in each row
    for (const Box& box : letters) ++ends[box.bottom];
    for (const auto& [row, count] : ends)
        EXPECT_GE(count + (ends.contains(row - 1) ? ends[row - 1] : 0) + (ends.contains(row + 1) ? ends[row + 1] : 0),
                  linesLetters)
            << row;
}
