/*
 * Lays runs on a bitmap one target row at a time. Painting and counting share one walk: a run's
 * columns and its single row go through the placement, which gives a span of target columns and a
 * span of target rows, and the operation handed in is applied to each of those rows. It gets both
 * end columns, inclusive.
 */
#include "imaging/runs/RunPainting.h"

#include "imaging/Placement.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/components/ConnectedComponents.h"

namespace {

template<class Use> void forEachRow(const Bitmap& target, int row, ColumnSpan run, const Placement& place, Use&& use) {
    const ColumnSpan columns = placed(run.first, run.last, place.columnShift, place.x0, target.width);
    // The row is placed as a span of one, so a rowShift of 1 makes two target rows of it.
    const ColumnSpan rows = placed(row, row, place.rowShift, place.y0, target.height);
    // Without this test the operation would get a reversed span; reversed rows simply end the
    // loop.
    if (columns.first > columns.last) return;
    for (int y = rows.first; y <= rows.last; y++) use(target.row(y), columns.first, columns.last);
}

template<class Use> void forEachRun(const RunList& list, const Bitmap& target, const Placement& place, Use&& use) {
    for (int row = 0; row < list.rowCount; row++)
        for (int i = list.rowIndex[row]; i < list.rowIndex[row + 1]; i++)
            forEachRow(target, list.firstRow + row, list.runs[i], place, use);
}

}

int Pg_PaintObjectRuns(const RunList* list, Bitmap& target, int x0, int y0, int columnShift, int rowShift) {
    if (!list) return -1;
    forEachRun(*list, target, {x0, y0, columnShift, rowShift}, Bm_SetBitRange);
    return 0;
}

int64_t Pg_CountObjectRunPixels(const RunList* list, const Bitmap& target, int x0, int y0, int columnShift,
                                int rowShift) {
    int64_t pixels = 0;
    // A null list counts as no pixels, unlike in painting, which reports it.
    if (list)
        forEachRun(*list, target, {x0, y0, columnShift, rowShift},
                   [&](const uint8_t* row, int first, int last) { pixels += inkInRange(row, first, last); });
    return pixels;
}

void Bm_PaintRunChain(const IpRun* chain, Bitmap& target, int x0, int y0, int columnShift, int rowShift) {
    for (const IpRun* run = chain; run; run = run->next)
        forEachRow(target, run->row, {run->first, run->last}, {x0, y0, columnShift, rowShift}, Bm_SetBitRange);
}
