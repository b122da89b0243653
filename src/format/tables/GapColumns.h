#pragma once

// White columns that run through several lines of a block.

#include "format/FormatRecords.h"

struct GapColumn {
    PageLine *firstLine, *lastLine;
    int left, right;   // its white at its last line
    bool isEdge;       // the white beside a line's first or last word
    uint32_t gapFlags; // GapFlag of all its gaps
    uint8_t leader[2]; // of all its gaps; 0: none

    // Set while a tab set is built from it (TabSetColumns.h).
    bool isDropped;
    int spanLeft, spanRight; // the white that all lines of the set have in common
    PageLine *tabFirstLine, *tabLastLine;
    int runLength; // most lines in a row with a marked gap, before one without
};

// Columns stand from left to right.
struct GapRegion {
    PageLine *firstLine, *lastLine;
    std::vector<GapColumn> closedColumns, openColumns;
};

enum class LineSpacing { Any, Even };

// The next lines that white columns run through, from region.firstLine on. Lines above that one may be joined, down
// from the highest on. False: there are none. region.openColumns is empty afterwards.
bool Fa_FindGapRegion(PageLine& highest, GapRegion& region, LineSpacing, bool looksAhead = true);
