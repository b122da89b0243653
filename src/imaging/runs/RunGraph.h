#pragma once

// The runs of an image with a label each and with their neighbours above and below.

#include <vector>

// Neighbours are run numbers in the row above (up) and below (down); 0: none.
struct DkRun {
    int start, end;
    int upFirst, upLast, downFirst, downLast;
    int type; // the label
};

// Runs are numbered from 1 to runCount; runs[0] is blank.
struct DkRunRow {
    int row, runCount;
    DkRun* runs;
};

// Rows in increasing order; rows without runs may be missing.
struct DkRunGraph {
    std::vector<DkRunRow> rows;
    std::vector<DkRun> runs; // of all rows
};
