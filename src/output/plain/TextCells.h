#pragma once

// Lines of plain text, as cells that stand beside each other with more than a blank between them. Blocks that stand
// side by side share rows: the cells of a table's grid, or the numbers of lines and their text.

#include "format/LineWalkers.h"
#include "output/PageBlocks.h"

#include <span>
#include <vector>

// Blanks between the cells of a row
inline constexpr int leastCellBlanks = 2;

struct TextCell {
    PageLine* line;
    std::vector<LineWord> words; // never empty
    int left, right;             // on the page, in tenths of a millimetre
    int length;                  // in characters, with a blank between words
    bool isRightAligned;         // with the cells above and below
    std::vector<int> places{};   // of the words of a listing, in characters from its left
};

struct TextRow {
    std::vector<TextCell> cells; // never empty
    int lineEnds;                // between it and the next row, 1 to 3
};

// White of so many tenths of a millimetre parts the cells of a line. Justified lines have wide blanks, but all of them.
int leastCellGap(const PageLine&);

// Of the lines that have not been written yet
std::vector<TextRow> rowsOf(const TextBlockRecord&);
std::vector<TextRow> rowsOf(Blocks sideBySide);
