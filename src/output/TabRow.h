#pragma once

// A line of a table as the cells that its words make up.

#include "format/FormatRecords.h"
#include "format/LineWalkers.h"

#include <vector>

struct TabRowCell {
    int firstColumn, lastColumn; // of the set's columns: a heading may stand over several
    std::vector<LineWord> words; // never empty
};

std::vector<TabRowCell> tabRowCells(const PageLine&, const TabSet&);
