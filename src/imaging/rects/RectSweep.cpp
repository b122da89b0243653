/*
 * Turns rectangles, which may overlap, into the runs of the pixels they cover together. A sweep
 * goes down from the topmost to the lowest row and holds the rectangles that cover the current
 * one; their columns, merged, are the runs of that row. The rows must be asked for in increasing
 * order, because rectangles once passed are dropped.
 */
#include "imaging/runs/RunListOperations.h"

#include <algorithm>

namespace {

// Goes down the rows and keeps the rectangles that cover the row it stands on.
class RectSweep {
public:
    explicit RectSweep(const RectList& rects) : pending_(rects) {
        std::sort(pending_.begin(), pending_.end(), [](const Box& a, const Box& b) { return a.top < b.top; });
    }

    // The spans only change where a rectangle starts or ends.
    const std::vector<ColumnSpan>& spansOf(int row) {
        // Ends and starts are noted separately: when one rectangle ends and another starts on the
        // same row, the number of active ones stays equal though the spans change.
        const size_t ended = std::erase_if(active_, [&](const Box& rect) { return rect.bottom < row; });
        const size_t before = active_.size();
        for (; next_ < pending_.size() && pending_[next_].top <= row; next_++) active_.push_back(pending_[next_]);
        if (ended || active_.size() != before) collectSpans();
        return spans_;
    }

private:
    void collectSpans() {
        spans_.clear();
        for (const Box& rect : active_) spans_.push_back({rect.left, rect.right});
        // Merging leaves the result at the front and returns its length; the rest is cut off.
        spans_.resize(Run_SortMergeSpans(spans_));
    }

    RectList pending_, active_;
    size_t next_ = 0;
    std::vector<ColumnSpan> spans_;
};

} // namespace

RunList Rect_NewRunList(const RectList& rects) {
    if (rects.empty()) return {};
    const auto byTop = [](const Box& a, const Box& b) { return a.top < b.top; };
    const auto byBottom = [](const Box& a, const Box& b) { return a.bottom < b.bottom; };
    const int firstRow = std::min_element(rects.begin(), rects.end(), byTop)->top;
    const int lastRow = std::max_element(rects.begin(), rects.end(), byBottom)->bottom;
    RunList list{lastRow - firstRow + 1, firstRow, {}, {0}};
    RectSweep sweep(rects);
    for (int row = firstRow; row <= lastRow; row++) {
        const auto& spans = sweep.spansOf(row);
        list.runs.insert(list.runs.end(), spans.begin(), spans.end());
        // A row that no rectangle covers repeats the last entry and so has no runs: one rectangle
        // on rows 0 and 1 and another on rows 4 and 5 give 0, 1, 2, 2, 2, 3, 4.
        list.rowIndex.push_back(int(list.runs.size()));
    }
    return list;
}
