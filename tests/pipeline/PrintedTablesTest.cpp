/*
 * Draws words as rows of solid blocks into a small bitmap and checks how many tables and cells are
 * found there by white space alone. The fixture keeps a writing position: write sets a word on the
 * current line, endLine moves down, and hangDown lengthens the letter written last. The counting
 * methods then run the table search on all that has been drawn so far, so they come last in a
 * test.
 */
#include "pipeline/tables/PrintedTables.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"

#include <gtest/gtest.h>

namespace {

class PrintedTables : public testing::Test {
protected:
    // A word on the line that is written
    void write(int left, int letters) {
        // A letter is 7 columns wide with one white column behind it. Five letters from 20 end at
        // 58, and the last one begins at 52.
        for (int y = top; y < top + 10; y++)
            for (int i = 0; i < letters; i++) Bm_SetBitRange(print.row(y), left + 8 * i, left + 8 * i + 6);
        last = left + 8 * (letters - 1);
    }
    void endLine(int step = 24) { top += step; }
    // The last letter, by so many rows
    void hangDown(int rows) {
        for (int y = top + 10; y < top + 10 + rows; y++) Bm_SetBitRange(print.row(y), last, last + 2);
    }

    std::vector<size_t> countCells() const {
        // A blank image stands for the rulings, so columns have to be told by the white between
        // them.
        Rulings none{.level = blankLike(print)};
        std::vector<size_t> cells;
        for (const PrintedTable& table : tablesAmong(print, none)) cells.push_back(table.cells.size());
        return cells;
    }

    size_t countLines() const { return tableLinesOf(print, WhiteWidths(print)).size(); }

    // Looks only at cells that begin in the lower half of what was written, and gives the width of
    // the image if there are none.
    int leftOfCells() const {
        Rulings none{.level = blankLike(print)};
        int left = print.width;
        for (const PrintedTable& table : tablesAmong(print, none))
            for (const Box& cell : table.cells)
                if (cell.top > top / 2) left = std::min(left, cell.left);
        return left;
    }

private:
    Bitmap print = Bm_Create(500, 400);
    int top = 10, last = 0;
};

}

TEST_F(PrintedTables, EndAtALineAboveOtherColumns) {
    const auto addRows = [&](const std::vector<int>& columns, int letters) {
        for (int row = 0; row < 6; row++, endLine())
            for (const int left : columns) write(left, letters - row % 3);
    };
    addRows({20, 120, 220, 320}, 5);
    write(20, 28); // as the heading of a group would
    endLine();
    addRows({20, 150, 320}, 10);
    // Six rows of four and six rows of three; the long line between them counts in neither table.
    EXPECT_EQ(countCells(), (std::vector<size_t>{24, 18}));
}

TEST_F(PrintedTables, KeepTheirColumnsAboveSums) {
    for (int row = 0; row < 6; row++, endLine())
        for (const int left : {20, 120, 240, 320, 400}) write(left, 5);
    for (int row = 0; row < 3; row++, endLine()) {
        // It covers columns 150 to 244 and so joins the second and third columns. That leaves four
        // cells in each row of sums: 6 * 5 + 3 * 4 = 42.
        write(150, 12); // the label stands across a gutter
        write(400, 5);
    }
    EXPECT_EQ(countCells(), (std::vector<size_t>{6 * 5 + 3 * 4}));
}

TEST_F(PrintedTables, PartWhereTheSecondListBegins) {
    write(190, 16); // the title is a row of neither
    endLine();
    for (int row = 0; row < 6; row++, endLine())
        for (const int list : {20, 310}) { // the last numbers stand nearer to their own list
            write(list, 9 - row % 3);
            for (const int column : {110, 164}) write(list + column, 3);
        }
    EXPECT_EQ(countCells(), (std::vector<size_t>{18, 18}));
}

// Within a list 27 and 57 white columns part the numbers, between the lists 87.
TEST_F(PrintedTables, PartWhereNumbersStandWiderApart) {
    for (int row = 0; row < 6; row++, endLine())
        for (const int list : {20, 260})
            for (const int column : {0, 50, 130}) write(list + column, 3);
    EXPECT_EQ(countCells(), (std::vector<size_t>{18, 18}));
}

TEST_F(PrintedTables, MayHoldTextsOfSeveralLines) {
    write(20, 4); // the heads are as close to the first row as its lines are to each other
    for (const int text : {150, 320}) write(text, 6);
    endLine(15);
    // Lines follow each other at 15 and a row adds 8 more, so rows are parted by 13 white rows and
    // lines by 5.
    for (int row = 0; row < 5; row++, endLine(8)) {
        write(20, 7 - row % 3);
        for (int line = 0; line < 3; line++, endLine(15))
            for (const int text : {150, 320})
                if (line < 2 || text > 200) write(text, 16 - 3 * line - row % 2);
    }
    EXPECT_EQ(countCells(), (std::vector<size_t>{6 * 3}));
}

TEST_F(PrintedTables, AreNoStretchedLinesOfText) {
    // The same blank follows each word whatever its length, so the second words begin at 177, 153
    // and 193 and form no column.
    constexpr int blank = 77;
    for (const auto& words : {std::vector{10, 5, 12}, {7, 9, 11}, {12, 7, 8}}) {
        int left = 20;
        for (const int letters : words) {
            write(left, letters);
            left += 8 * letters + blank;
        }
        endLine();
    }
    EXPECT_TRUE(countCells().empty());
}

TEST_F(PrintedTables, MayHoldNamesAndNumbers) {
    for (const auto& [name, number] : {std::pair{10, 5}, {7, 6}, {12, 4}, {9, 5}, {11, 6}, {8, 4}}) {
        write(20, name);
        // Numbers of any length end at 298: five letters begin at 260.
        write(300 - 8 * number, number);
        endLine();
    }
    EXPECT_EQ(countCells(), (std::vector<size_t>{12}));
}

TEST_F(PrintedTables, HoldAllWordsOfTheirRows) {
    for (int row = 0; row < 6; row++, endLine())
        for (const int left : {100, 160, 300, 400}) write(left, left == 160 ? 10 - row % 3 : 3);
    // These rows begin at 154, below half of the final 298, so leftOfCells sees them and leaves
    // out the rows above.
    for (int row = 0; row < 6; row++, endLine()) { // results stand below, further to the left
        write(20, 22 - row % 3);
        write(300, 14);
    }
    EXPECT_LE(leftOfCells(), 20);
}

// A cell of one line stands beside cells of two: the tail of its y reaches into their second line.
TEST_F(PrintedTables, CutNoTailsOfLetters) {
    write(20, 5);
    write(200, 5);
    endLine(11);
    write(110, 5);
    // The tail fills rows 31 to 33 and the last line begins at 32, so row 20 is the only one
    // between the words that is white all across.
    hangDown(3);
    endLine(11);
    write(20, 5);
    write(200, 5);
    EXPECT_EQ(countLines(), 2);
}
