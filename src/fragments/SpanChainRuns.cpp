#include "fragments/SpanChainRuns.h"

#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "imaging/runs/RunListOperations.h"

namespace {

void appendSortedMerged(std::vector<ColumnSpan>& spans, std::vector<ColumnSpan>& runs) {
    const int count = Run_SortMergeSpans(spans);
    runs.insert(runs.end(), spans.begin(), spans.begin() + count);
    spans.clear();
}

} // namespace

int64_t Run_FromSpanChain(const ScanFragment& fragment, RunList& list, int columnShift, int rowShift) {
    list = {};
    std::vector<ColumnSpan> group; // runs of the rows that become one
    for (const SpanCell* cell = fragment.firstCell; cell; cell = cell->next) {
        const int row = cell->row >> rowShift;
        if (list.rowCount == 0) list.firstRow = row;
        if (row != list.firstRow + list.rowCount - 1) {
            appendSortedMerged(group, list.runs);
            list.rowIndex.push_back(int(list.runs.size()));
            list.rowCount++;
        }
        group.push_back({cell->first >> columnShift, cell->last >> columnShift});
        if (cell == fragment.lastCell) break;
    }
    if (list.rowCount == 0) return 0;
    appendSortedMerged(group, list.runs);
    list.rowIndex.push_back(int(list.runs.size()));
    return columnShift || rowShift ? pixelCount(list) : fragment.ink;
}
