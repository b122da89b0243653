#pragma once

// Cursors that give the runs of one row after the other, for the component extractors.
// What lies outside an image has neither ink nor gaps.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "imaging/runs/RunExtraction.h"
#include "imaging/runs/RunGraph.h"

#include <cstdint>
#include <span>

// An image seen through a region: (region column + columnOffset) * 2^columnShift is an image column, rows alike.
struct BitRowCursor {
    ImageRows image;
    const RunList* region;
    int imageRow, regionRow; // regionRow: counted from the region's first row
    int columnShift, rowShift, columnOffset;
};

// Starts at the region's row number firstRegionRow. Image and region must outlive the cursor.
BitRowCursor Run_InitBitRowCursor(ImageRows, const RunList& region, int columnShift, int rowShift, int columnOffset,
                                  int rowOffset, int firstRegionRow = 0);

// The ink (or the gaps) inside the region, appended to runs. Always 0.
int Run_NextBitRowRuns(BitRowCursor&, RowRuns& runs);
int Run_NextBitRowGaps(BitRowCursor&, RowRuns& runs);

// A window of an image.
struct WindowCursor {
    ImageRows image;
    int row, firstColumn, lastColumn, columnOffset;
};

WindowCursor Run_InitSpanCursor(ImageRows, const Box& window, int columnOffset);
int Run_NextSpanRuns(WindowCursor&, RowRuns& runs);
int Run_NextSpanGaps(WindowCursor&, RowRuns& runs);

// The runs with one label. Starts at the graph's first row and gives the missing rows as empty ones.
struct ListCursor {
    const DkRunGraph* graph;
    size_t next;
    int expectedRow, label;
};

ListCursor Run_InitListCursor(const DkRunGraph&, int label);
int Run_NextListRuns(ListCursor&, RowRuns& runs);

// Counts by length. Lengths beyond the last entry count there.
struct RunHistogram {
    std::vector<uint32_t> counts;
    uint32_t total = 0;
    int largest = 0; // highest entry in use
};

// Measures the ink runs of the cursor's next row. All of them go into lengths. Those with a length from minLength to
// maxLength add their pixels to rowSums[row] (cut at its end) and the gap before them to gaps, which may be null: the
// first one of a region span counts at 0, each later one at the blank pixels since the one before + 2.
void Run_RowRunHistograms(BitRowCursor&, int row, std::span<uint32_t> rowSums, RunHistogram& lengths,
                          RunHistogram* gaps, int minLength, int maxLength);
