/*
 * Reads a region's ink row by row, from its bit mask or from a window of the image, and hands it
 * out as one span cell per call. An inverted source yields the gaps instead of the runs.
 */
#include "lines/finder/RegionInk.h"

#include "fragments/ComponentExtraction.h"
#include "fragments/SpanAllocator.h"
#include "imaging/rects/BoxSize.h"

RegionInk::RegionInk(int handle) : region(handle), source(Obj_GetComponents(handle)) {
    if (source.mask) {
        masked = Run_InitBitRowCursor(source.allocator->image, *source.mask, source.columnShift, source.rowShift,
                                      source.columnOffset, source.rowOffset);
        // First row 3, row offset 2 and shift 2 give row 20.
        row = (source.mask->firstRow + source.rowOffset) * (1 << source.rowShift);
        endRow = row + (source.mask->rowCount << source.rowShift);
    } else {
        windowed = Run_InitSpanCursor(source.allocator->image, source.window, source.columnOffset);
        row = source.window.top + source.rowOffset;
        endRow = row + Box_Height(source.window);
    }
    // readRow steps forward before it reads.
    --row;
}

bool RegionInk::readRow() {
    if (++row >= endRow) return false;
    runs.clear();
    position = 0;
    if (masked)
        (source.inverted ? Run_NextBitRowGaps : Run_NextBitRowRuns)(*masked, runs);
    else
        (source.inverted ? Run_NextSpanGaps : Run_NextSpanRuns)(*windowed, runs);
    return true;
}

int RegionInk::next(SpanCell*& cell, int& owner) {
    while (position == runs.size()) {
        if (row >= endRow || !readRow()) return ScanEnd::UsedUp;
    }
    cell = spanPool().take();
    // The run is not yet used up, so a later call can begin with it again.
    if (!cell) return ScanEnd::BatchEnd;
    const ColumnSpan& run = runs[position++];
    *cell = {nullptr, nullptr, row, run.first, run.last};
    owner = region;
    return 0;
}
