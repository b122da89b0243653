#pragma once

// Tables as rows of cells, which may have several lines.

#include "format/FormatRecords.h"
#include "format/LineWalkers.h"

#include <span>
#include <vector>

struct CellLine {
    PageLine* line;
    std::vector<LineWord> words; // never empty
};

struct TabRowCell {
    int firstColumn, lastColumn; // of the set's columns: a heading may stand over several
    std::vector<CellLine> lines; // never empty
};

using TabRow = std::vector<TabRowCell>; // from left to right

TabRow tabRowOf(PageLine&, const TabSet&); // the line alone

const PageLine& lastLineOf(const TabRow&);

bool isRulingBetween(const PageLine& upper, const PageLine& lower);

// Sets that go on one after the other, in the same columns. Without lines that have been written.
std::vector<TabRow> tabRowsOf(std::span<const TabSet* const>);
