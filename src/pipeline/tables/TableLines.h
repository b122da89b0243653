#pragma once

// The lines of a text with the white in them that may part columns of a table.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"
#include "pipeline/text/PrintLines.h"

#include <span>
#include <vector>

using White = std::vector<ColumnSpan>; // from left to right; the first and the last reach beyond the print
inline int widthOf(const ColumnSpan& white) { return white.last - white.first + 1; }

// What is white in both, where it is wide enough
White common(const White&, const White&, int narrowest);

struct TableLine {
    Box box;
    int foot; // of most of its letters: some hang below it
    White white;
    int texts; // entries of several lines, which stand beside others out of step
};

// Lengths of the print, by the height of its lines
struct WhiteWidths {
    explicit WhiteWidths(const Bitmap& print);

    const int height;
    const int wide = 3 * height / 4 + 1;                // no blank is wider
    const int narrow = height / 2 > 2 ? height / 2 : 2; // most blanks are narrower
    const int least = height / 4 > 2 ? height / 4 : 2;  // about a blank
};

std::vector<TableLine> tableLinesOf(const Bitmap& print, const WhiteWidths&);

// What the lines have between two places
std::vector<PrintLine> entriesBetween(std::span<const TableLine>, int left, int right);

// How many of the columns that the white parts have print in the line
size_t countCells(const TableLine&, const White&);
