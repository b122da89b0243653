#pragma once

// Run lists as sets of pixels: made, united, moved, and turned into rectangles and back.
// An empty list has no rows. Lists have no limit on their runs.

#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"

#include <cstdint>
#include <span>

struct IpRun;

// The runs of an image row; none outside the list.
inline std::span<const ColumnSpan> runsOfRow(const RunList& list, int imageRow) {
    const int row = imageRow - list.firstRow;
    if (row < 0 || row >= list.rowCount) return {};
    return {list.runs.data() + list.rowIndex[row], list.runs.data() + list.rowIndex[row + 1]};
}

int64_t pixelCount(const RunList&);

// Room for so many runs, to be filled in along with the inner entries of the row index. Empty when a count is below 1.
RunList Run_Create(int rowCount, int runCount, int firstRow);

// The runs of a component (bottom row first, a row from right to left), which cover every row.
RunList Run_ListFromChain(const IpRun* chain, int rowCount, int runCount, int firstRow);

// Sorts spans and joins those that overlap or touch. Returns how many are left, at the front.
int Run_SortMergeSpans(std::span<ColumnSpan>);

RunList Run_Union(const RunList&, const RunList&);

// Equal runs in neighbouring rows make one rectangle. The offsets are added before positions are multiplied by 2^shift.
RectList Run_NewRectList(const RunList&, int columnShift, int rowShift, int columnOffset, int rowOffset);

// The union of the rectangles.
RunList Rect_NewRunList(const RectList&);

// Turns the list by a half turn within a frame.
void Run_Rotate180(RunList&, int frameWidth, int frameHeight);

// Columns become (column + offset) * 2^shift, a run covers all of its last pixel. Rows only move.
void Run_ScaleColumns(RunList&, int columnShift, int columnOffset, int rowDelta);
