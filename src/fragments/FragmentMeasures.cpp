#include "fragments/FragmentMeasures.h"

#include "fragments/SpanAllocator.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int mostHoles = 14;

void appendGaps(std::span<const ColumnSpan> ink, int left, int right, RowRuns& gaps) {
    for (const ColumnSpan& run : ink) {
        if (run.first > left) gaps.push_back({left, run.first - 1});
        left = run.last + 1;
    }
    if (left <= right) gaps.push_back({left, right});
}

int countHoles(const FragmentRecord& fragment, int smallestHeight) {
    const Box& box = fragment.box;
    if (fragment.runCount <= Box_Height(box)) return 0; // a single run in every row encloses nothing
    int holes = 0, row = box.top, supplyCode = 0, reportCode = 0;
    const auto supplyGaps = [&](RowRuns& gaps) {
        appendGaps(runsOfRow(fragment.runs, row++), box.left, box.right, gaps);
        return 0;
    };
    const auto count = [&](const FoundComponent& gap) {
        const bool isEnclosed = gap.top != box.top && gap.top + gap.height - 1 != box.bottom && gap.left != box.left &&
                                gap.left + gap.width - 1 != box.right;
        holes += isEnclosed && gap.height >= smallestHeight;
        return 0;
    };
    Ip_BoundBoxes2(Eng_PageSpanAllocator().components, box.top, Box_Height(box), {Connectivity::Eight}, supplyGaps,
                   supplyCode, count, reportCode);
    return holes;
}

int64_t squared(int length) { return int64_t(length) * length; }

int distanceInRow(std::span<const ColumnSpan> runs, int x, int best) {
    for (const ColumnSpan& run : runs) {
        best = std::min(best, std::max({run.first - x, x - run.last, 0}));
        if (run.first > x) break;
    }
    return best;
}

}

const RunList* Frag_GetRuns(const FragmentRecord& fragment) {
    return fragment.runs.rowCount > 0 ? &fragment.runs : nullptr;
}

int Frag_GetHoleClass(FragmentRecord& fragment, int yDpi) {
    if (fragment.holes < 0) fragment.holes = std::min(countHoles(fragment, yDpi / 100), mostHoles);
    return fragment.holes;
}

BoxDistance Rect_NearestEdges(const Box& box, int x, int y) {
    const int top = Box_Top(box), bottom = Box_Bottom(box);
    const int farRow = y <= (top + bottom) / 2 ? bottom : top;
    const int farColumn = x <= centreColumn(box) ? box.right : box.left;
    const int beside = std::max({box.left - x, x - box.right, 0}), beyond = std::max({top - y, y - bottom, 0});
    return {squared(beside) + squared(beyond), squared(farColumn - x) + squared(farRow - y)};
}

int64_t Frag_SquaredDistance(const FragmentRecord& fragment, int x, int y, int64_t threshold, int64_t limit) {
    const BoxDistance box = Rect_NearestEdges(fragment.box, x, y);
    if (box.nearSquared > limit) return box.nearSquared;
    if (box.farSquared <= threshold) return box.farSquared;

    // From the point's row outwards: a row farther off than the best ink so far cannot better it.
    int64_t best = box.farSquared;
    const auto walk = [&](int row, int step) {
        for (; row >= fragment.box.top && row <= fragment.box.bottom; row += step) {
            const int64_t away = squared(row - y);
            if (away > limit || away > best) break;
            const int beside = distanceInRow(runsOfRow(fragment.runs, row), x,
                                             Box_Width(fragment.box) + std::abs(x - fragment.box.left));
            best = std::min(best, away + squared(beside));
        }
    };
    walk(std::min(fragment.box.bottom, y), -1);
    walk(std::max(y + 1, fragment.box.top), 1);
    return best;
}
