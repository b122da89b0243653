/*
 * Supplies the runs of successive rows from an image seen through a region, from a window of an
 * image, or from a labelled run graph. A cursor holds the position; a call appends to the caller's
 * list without clearing it and moves one row on. Ink and gaps take the same path and differ only
 * in the append function handed down. The histograms use the region cursor too, but measure the
 * runs instead of passing them on.
 */
#include "imaging/runs/RunSupplies.h"

#include "imaging/runs/RunListOperations.h"

#include <algorithm>

namespace {

using AppendRuns = void(const uint8_t*, int firstColumn, int lastColumn, int offset, RowRuns&);

void appendWithin(const ImageRows& image, int row, ColumnSpan columns, int offset, RowRuns& runs, AppendRuns* append) {
    // Nothing is appended for a row outside the image, yet the cursors still move on, so calls and
    // rows stay in step.
    if (row < 0 || row >= image.height) return;
    append(image.first + row * image.bytesPerRow, std::max(columns.first, 0), std::min(columns.last, image.width - 1),
           offset, runs);
}

// runsOfRow takes the region's first row off again, and gives no runs once the cursor has passed
// the region's end.
std::span<const ColumnSpan> regionRuns(const BitRowCursor& cursor) {
    return runsOfRow(*cursor.region, cursor.region->firstRow + cursor.regionRow);
}

// Run 3 to 4 with offset 1 and shift 2 becomes 16 to 23: two region pixels of four image columns
// each. The + 1 and - 1 take in the whole last pixel.
ColumnSpan imageColumns(const BitRowCursor& cursor, ColumnSpan run) {
    const int factor = 1 << cursor.columnShift;
    return {(run.first + cursor.columnOffset) * factor, (run.last + cursor.columnOffset + 1) * factor - 1};
}

// Each region row serves 2^rowShift image rows, the first of which is a multiple of that.
void goToNextRow(BitRowCursor& cursor) {
    cursor.imageRow++;
    // With rowShift 1, image rows 6 and 7 share a region row and reaching 8 moves on. This holds
    // for negative rows as well, as a multiple leaves remainder 0 whatever its sign.
    if (cursor.imageRow % (1 << cursor.rowShift) == 0) cursor.regionRow++;
}

int nextBitRow(BitRowCursor& cursor, RowRuns& runs, AppendRuns* append) {
    for (const ColumnSpan run : regionRuns(cursor))
        appendWithin(cursor.image, cursor.imageRow, imageColumns(cursor, run), 0, runs, append);
    goToNextRow(cursor);
    return 0;
}

int nextSpan(WindowCursor& cursor, RowRuns& runs, AppendRuns* append) {
    appendWithin(cursor.image, cursor.row, {cursor.firstColumn, cursor.lastColumn}, cursor.columnOffset, runs, append);
    cursor.row++;
    return 0;
}

void count(RunHistogram& histogram, int length) {
    // There must be at least one entry. With 10 entries a length of 25 counts at 9, and largest
    // then becomes 9, not 25.
    const int place = std::clamp(length, 0, int(histogram.counts.size()) - 1);
    histogram.counts[place]++;
    histogram.total++;
    histogram.largest = std::max(histogram.largest, place);
}

} // namespace

BitRowCursor Run_InitBitRowCursor(ImageRows image, const RunList& region, int columnShift, int rowShift,
                                  int columnOffset, int rowOffset, int firstRegionRow) {
    // Being a multiple of 2^rowShift, this start lets goToNextRow change region rows at the right
    // moment.
    const int imageRow = (region.firstRow + firstRegionRow + rowOffset) * (1 << rowShift);
    return {image, &region, imageRow, firstRegionRow, columnShift, rowShift, columnOffset};
}

int Run_NextBitRowRuns(BitRowCursor& cursor, RowRuns& runs) { return nextBitRow(cursor, runs, Ip_AllRuns2); }
int Run_NextBitRowGaps(BitRowCursor& cursor, RowRuns& runs) { return nextBitRow(cursor, runs, appendBlankRuns); }

WindowCursor Run_InitSpanCursor(ImageRows image, const Box& window, int columnOffset) {
    return {image, window.top, window.left, window.right, columnOffset};
}

int Run_NextSpanRuns(WindowCursor& cursor, RowRuns& runs) { return nextSpan(cursor, runs, Ip_AllRuns2); }
int Run_NextSpanGaps(WindowCursor& cursor, RowRuns& runs) { return nextSpan(cursor, runs, appendBlankRuns); }

ListCursor Run_InitListCursor(const DkRunGraph& graph, int label) {
    return {&graph, 0, graph.rows.empty() ? 0 : graph.rows.front().row, label};
}

int Run_NextListRuns(ListCursor& cursor, RowRuns& runs) {
    const int expectedRow = cursor.expectedRow++;
    // Graph rows 4 and 7 give row 4, two empty rows, then row 7. The rows must ascend: one below
    // the expected number would never match and would hold back all after it.
    if (cursor.next == cursor.graph->rows.size() || cursor.graph->rows[cursor.next].row != expectedRow) return 0;
    const DkRunRow& row = cursor.graph->rows[cursor.next++];
    // The entry at runs[0] is passed over; the runCount entries after it are the ones looked at.
    for (const DkRun& run : std::span(row.runs + 1, row.runCount))
        if (run.type == cursor.label) runs.push_back({run.start, run.end});
    return 0;
}

void Run_RowRunHistograms(BitRowCursor& cursor, int row, std::span<uint32_t> rowSums, RunHistogram& lengths,
                          RunHistogram* gaps, int minLength, int maxLength) {
    uint32_t pixels = 0;
    RowRuns runs;
    for (const ColumnSpan regionRun : regionRuns(cursor)) {
        const ColumnSpan columns = imageColumns(cursor, regionRun);
        runs.clear();
        appendWithin(cursor.image, cursor.imageRow, columns, 0, runs, Ip_AllRuns2);
        int previousEnd = -1; // none yet
        for (const ColumnSpan run : runs) {
            const int length = run.last - run.first + 1;
            count(lengths, length);
            // A run left out here does not move previousEnd, so the next distance reaches across
            // it.
            if (length < minLength || length > maxLength) continue;
            // After a run ending at 4, one starting at 8 counts at 5: three blank pixels + 2.
            if (gaps) count(*gaps, previousEnd < 0 ? 0 : run.first - previousEnd + 1);
            pixels += length;
            previousEnd = run.last;
        }
    }
    rowSums[std::clamp(row, 0, int(rowSums.size()) - 1)] += pixels;
    goToNextRow(cursor);
}
