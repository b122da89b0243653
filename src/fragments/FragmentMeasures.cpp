/*
 * Answers questions about the shape, distance and height of ink from boxes and runs. Holes are
 * found by linking the white gaps of neighbouring rows, and the number is stored in the record.
 * Distances are judged by the box first, and the rows are walked only when that leaves the answer
 * open. The usual height is a median in which each piece weighs as much as its ink.
 */
#include "fragments/FragmentMeasures.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

constexpr int mostHoles = 14;

// White between two runs of a row. Gaps that touch, corners included, have the same root.
struct Gap {
    int first, last;
    // Index into the vector of gaps; a root names itself. Links lead to later gaps only, so the
    // root is the latest gap of its group.
    int parent;
    int top, bottom; // of a root: of all its gaps
    bool isOpen;     // to the white around the fragment
};

// Beside the first and the last run of that row all is white.
bool opensInto(std::span<const ColumnSpan> row, int first, int last) {
    // Equality counts as open because corners touch: if the row's first run begins at column 5,
    // the white outside ends at 4, and a gap that starts at 5 meets it diagonally.
    return row.empty() || first <= row.front().first || last >= row.back().last;
}

// The latest gap must still be a root. Each gap on the way to the old root is linked straight to
// it, which shortens later walks. Bottom needs no merging, since rows come in order and the latest
// gap is already the lowest.
void join(std::vector<Gap>& gaps, int earlier, int latest) {
    while (gaps[earlier].parent != earlier) earlier = std::exchange(gaps[earlier].parent, latest);
    gaps[earlier].parent = latest;
    gaps[latest].top = std::min(gaps[latest].top, gaps[earlier].top);
    gaps[latest].isOpen |= gaps[earlier].isOpen;
}

int countHoles(const FragmentRecord& fragment, int smallestHeight) {
    const Box& box = fragment.box;
    if (fragment.runCount <= Box_Height(box)) return 0; // a single run in every row encloses nothing
    std::vector<Gap> gaps;
    // A row of n runs has n - 1 gaps, so with ink in every row this is their exact number.
    gaps.reserve(size_t(fragment.runCount - Box_Height(box)));
    for (int row = box.top, above = 0; row <= box.bottom; ++row) {
        const auto runs = runsOfRow(fragment.runs, row);
        const int endAbove = int(gaps.size());
        for (size_t i = 1; i < runs.size(); ++i) {
            const int first = runs[i - 1].last + 1, last = runs[i].first - 1, place = int(gaps.size());
            const bool isOpen = opensInto(runsOfRow(fragment.runs, row - 1), first, last) ||
                                opensInto(runsOfRow(fragment.runs, row + 1), first, last);
            gaps.push_back({first, last, place, row, row, isOpen});
            while (above < endAbove && gaps[above].last + 1 < first) ++above;
            // A gap at columns 5 to 7 joins one above at 8 to 9, by the corner. The index above
            // stays where it is, because a wide gap in the upper row may also touch the next gap
            // of this row.
            for (int k = above; k < endAbove && gaps[k].first <= last + 1; ++k) join(gaps, k, place);
        }
        above = endAbove;
    }
    int holes = 0;
    // Only roots count, as they carry the height and openness of the whole hole. With a smallest
    // height of 3, a hole in rows 10 to 12 counts and one in rows 10 to 11 does not.
    for (int place = 0; const Gap& gap : gaps)
        holes += gap.parent == place++ && !gap.isOpen && gap.bottom - gap.top + 1 >= smallestHeight;
    return holes;
}

int64_t squared(int length) { return int64_t(length) * length; }

int distanceInRow(std::span<const ColumnSpan> runs, int x, int best) {
    for (const ColumnSpan& run : runs) {
        best = std::min(best, std::max({run.first - x, x - run.last, 0}));
        // Runs go from left to right, so those after the first one beyond x are farther away
        // still.
        if (run.first > x) break;
    }
    return best;
}

}

const RunList* Frag_GetRuns(const FragmentRecord& fragment) {
    return fragment.runs.rowCount > 0 ? &fragment.runs : nullptr;
}

int Frag_GetHoleClass(FragmentRecord& fragment, int yDpi) {
    // The resolution matters only at the first call; later calls return the stored number whatever
    // they pass.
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
    // The ink is no nearer than the box and no farther than its far corner, so either bound can
    // settle the question without the runs.
    if (box.nearSquared > limit) return box.nearSquared;
    if (box.farSquared <= threshold) return box.farSquared;

    // From the point's row outwards: a row farther off than the best ink so far cannot better it.
    int64_t best = box.farSquared;
    const auto walk = [&](int row, int step) {
        for (; row >= fragment.box.top && row <= fragment.box.bottom; row += step) {
            const int64_t away = squared(row - y);
            if (away > limit || away > best) break;
            // The start value exceeds the distance to any column of the box, so a row without runs
            // cannot pass for a near one.
            const int beside = distanceInRow(runsOfRow(fragment.runs, row), x,
                                             Box_Width(fragment.box) + std::abs(x - fragment.box.left));
            best = std::min(best, away + squared(beside));
        }
    };
    // For a box in rows 10 to 20 and y = 25, this walk starts at row 20 and the next one, from 26,
    // does nothing. The second walk profits from the best found by the first.
    walk(std::min(fragment.box.bottom, y), -1);
    walk(std::max(y + 1, fragment.box.top), 1);
    return best;
}

int Frag_UsualHeight(const OCR::FragmentList& ink) {
    std::vector<std::pair<int, int>> pieces; // height, ink
    int64_t rest = 0;
    for (const auto& fragment : ink) {
        if (Box_Width(fragment->box) > 2 * Box_Height(fragment->box)) continue; // dashes tell no height
        pieces.emplace_back(Box_Height(fragment->box), fragment->ink);
        rest += fragment->ink;
    }
    std::ranges::sort(pieces);
    rest /= 2;
    // Takes ink off the half total, lowest pieces first. Heights 10, 20 and 30 with ink 40, 100
    // and 60 start at 100, fall to 60, then to -40, and give 20.
    const auto middle = std::ranges::find_if(pieces, [&](const auto& piece) { return (rest -= piece.second) <= 0; });
    return middle == pieces.end() ? 0 : middle->first;
}
