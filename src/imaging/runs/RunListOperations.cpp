/*
 * Builds, joins and transforms images held as runs, and turns them into rectangles. The operations
 * rely on the runs of a row being sorted and apart, and on rowIndex holding one entry more than
 * there are rows, the last being the number of runs. What changes the number or order of runs must
 * therefore also bring rowIndex up to date.
 */
#include "imaging/runs/RunListOperations.h"

#include "imaging/components/ConnectedComponents.h"

#include <algorithm>

namespace {

// The offset is in unscaled pixels and is added first. The end is scaled as the pixel behind it,
// so each pixel becomes a full block: with shift 2 and offset 1, 3 to 5 becomes 16 to 27.
ColumnSpan scaled(ColumnSpan run, int shift, int offset) {
    const int factor = 1 << shift;
    return {(run.first + offset) * factor, (run.last + offset + 1) * factor - 1};
}

} // namespace

int64_t pixelCount(const RunList& list) {
    int64_t pixels = 0;
    for (const ColumnSpan& run : list.runs) pixels += run.last - run.first + 1;
    return pixels;
}

RunList Run_Create(int rowCount, int runCount, int firstRow) {
    if (rowCount < 1 || runCount < 1) return {};
    // The runs and the other row entries are zero and left to the caller to fill.
    RunList list{rowCount, firstRow, std::vector<ColumnSpan>(runCount), std::vector<int>(rowCount + 1)};
    list.rowIndex.back() = runCount;
    return list;
}

RunList Run_ListFromChain(const IpRun* chain, int rowCount, int runCount, int firstRow) {
    RunList list = Run_Create(rowCount, runCount, firstRow);
    // The chain starts with the last run of the image and leads back to the first, so the places
    // are filled from the end.
    for (int place = runCount - 1; chain && place >= 0; chain = chain->next, place--) {
        list.runs[place] = {chain->first, chain->last};
        list.rowIndex[chain->row - firstRow] = place; // the leftmost run of a row comes last
    }
    return list;
}

// Works in place and returns how many spans remain at the front; what lies behind them is left
// over. Adjoining spans are joined too: 2 to 4 and 5 to 7 become 2 to 7.
int Run_SortMergeSpans(std::span<ColumnSpan> spans) {
    if (spans.size() < 2) return int(spans.size());
    const auto startsBefore = [](ColumnSpan a, ColumnSpan b) { return a.first < b.first; };
    if (!std::is_sorted(spans.begin(), spans.end(), startsBefore)) std::sort(spans.begin(), spans.end(), startsBefore);
    size_t current = 0;
    for (const ColumnSpan next : spans.subspan(1)) {
        if (next.first <= spans[current].last + 1)
            spans[current].last = std::max(spans[current].last, next.last);
        else
            spans[++current] = next;
    }
    return int(current) + 1;
}

RunList Run_Union(const RunList& a, const RunList& b) {
    if (a.rowCount == 0 || b.rowCount == 0) return a.rowCount ? a : b;
    const int firstRow = std::min(a.firstRow, b.firstRow);
    const int endRow = std::max(a.firstRow + a.rowCount, b.firstRow + b.rowCount);
    RunList united{endRow - firstRow, firstRow, {}, {0}};
    united.runs.reserve(a.runs.size() + b.runs.size());
    united.rowIndex.reserve(united.rowCount + 1);
    for (int row = firstRow; row < endRow; row++) {
        const size_t start = united.runs.size();
        const auto fromA = runsOfRow(a, row), fromB = runsOfRow(b, row);
        united.runs.insert(united.runs.end(), fromA.begin(), fromA.end());
        united.runs.insert(united.runs.end(), fromB.begin(), fromB.end());
        // Runs from one list alone are already in order. Only the part from start on is merged, or
        // the runs of the row before would be mixed in.
        if (!fromA.empty() && !fromB.empty())
            united.runs.resize(start + Run_SortMergeSpans(std::span(united.runs).subspan(start)));
        united.rowIndex.push_back(int(united.runs.size()));
    }
    return united;
}

// A rectangle continues as long as the next row has a run with exactly the same ends. If rows 0
// and 1 have the run 2 to 5 and row 2 has 2 to 6, the first rectangle closes after row 1 and
// another starts. The result is in the order in which rectangles end, not sorted by their tops.
RectList Run_NewRectList(const RunList& list, int columnShift, int rowShift, int columnOffset, int rowOffset) {
    RectList closed, open, continued; // open: one for each run of the row above
    std::span<const ColumnSpan> above;
    for (int row = list.firstRow; row < list.firstRow + list.rowCount; row++) {
        const auto runs = runsOfRow(list, row);
        const ColumnSpan rows = scaled({row, row}, rowShift, rowOffset);
        size_t k = 0;
        const auto startNext = [&] {
            const ColumnSpan columns = scaled(runs[k++], columnShift, columnOffset);
            continued.push_back({.left = columns.first, .top = rows.first, .right = columns.last, .bottom = rows.last});
        };
        for (size_t i = 0; i < above.size(); i++) {
            while (k < runs.size() && runs[k].first < above[i].first) startNext();
            // Both rows are walked from left to right together. A run with the same start but
            // another end is not consumed here; it starts its own rectangle later, which keeps
            // continued in column order.
            if (k < runs.size() && runs[k].first == above[i].first && runs[k].last == above[i].last) {
                continued.push_back(open[i]);
                continued.back().bottom = rows.last;
                k++;
            } else {
                closed.push_back(open[i]);
            }
        }
        while (k < runs.size()) startNext();
        // open and above must change together, since open[i] is the rectangle that ends in
        // above[i].
        open.swap(continued);
        continued.clear();
        above = runs;
    }
    closed.insert(closed.end(), open.begin(), open.end());
    return closed;
}

void Run_Rotate180(RunList& list, int frameWidth, int frameHeight) {
    // Rows 2 to 4 in a frame of 10 become rows 5 to 7.
    list.firstRow = frameHeight - list.firstRow - list.rowCount;
    std::reverse(list.runs.begin(), list.runs.end());
    // The ends change places: in a width of 10, the run 1 to 3 becomes 6 to 8.
    for (ColumnSpan& run : list.runs) run = {frameWidth - 1 - run.last, frameWidth - 1 - run.first};
    std::reverse(list.rowIndex.begin(), list.rowIndex.end());
    // Counts from the other end: with 3 runs, the entries 0, 2, 3 are reversed to 3, 2, 0 and
    // become 0, 1, 3.
    for (int& entry : list.rowIndex) entry = int(list.runs.size()) - entry;
}

// Only the columns are scaled; the rows are merely moved, so rowIndex stays valid.
void Run_ScaleColumns(RunList& list, int columnShift, int columnOffset, int rowDelta) {
    list.firstRow += rowDelta;
    for (ColumnSpan& run : list.runs) run = scaled(run, columnShift, columnOffset);
}
