#pragma once

// An image as runs of ink, row by row.

#include <vector>

struct ColumnSpan {
    int first, last;
};

// Row r (from firstRow on) has the runs rowIndex[r - firstRow] up to rowIndex[r - firstRow + 1], left to right.
struct RunList {
    int rowCount, firstRow;
    std::vector<ColumnSpan> runs;
    std::vector<int> rowIndex;
};
