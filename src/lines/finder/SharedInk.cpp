/*
 * Finds the rows in which a line's letters stand and cuts fragments that join two such lines.
 * Ln_PartBetweenLines tests a fragment with areJoinedBy, has thinnestRow choose the cut, and lets
 * Ln_SplitFragmentAtRow scan the remaining ink into new fragments. The run cells move from the old
 * fragment through the feed into the scan, so the old fragment is used up by a cut.
 */
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/Median.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finder/LineSegments.h"
#include "text/SpanWalk.h"

#include <algorithm>
#include <utility>

namespace {

// The fragment's ink without one row.
class Ln_SplitSpanFeed final : public SpanSupply {
public:
    // Takes over the cells and leaves the fragment without them, so that destroying it later
    // doesn't touch cells already handed out.
    Ln_SplitSpanFeed(ScanFragment& fragment, int row)
        : cell(std::exchange(fragment.firstCell, nullptr)), region(fragment.region), row(row) {
        fragment.lastCell = nullptr;
    }
    int next(SpanCell*& delivered, int& owner) override {
        while (cell && cell->row == row) spanPool().give(take());
        if (!cell) return ScanEnd::UsedUp;
        delivered = take();
        owner = region;
        return 0;
    }

private:
    SpanCell* cell;
    const int region, row;

    SpanCell* take() {
        SpanCell* taken = std::exchange(cell, cell->next);
        taken->prev = taken->next = nullptr;
        return taken;
    }
};

int thinnestRow(const ScanFragment& fragment, int from, int to) {
    std::vector<int> ink(size_t(to - from + 1));
    forEachSpan(fragment, [&](const SpanCell& run) {
        if (run.row >= from && run.row <= to) ink[size_t(run.row - from)] += run.last - run.first + 1;
    });
    // Of equally thin rows the topmost wins, and a row without ink counts as zero.
    return from + int(std::ranges::min_element(ink) - ink.begin());
}

} // namespace

LetterRows letterRowsOf(const FragmentRow& line) {
    std::vector<int> tops, bottoms;
    for (const ScanFragment* piece : line) {
        if (Box_Height(piece->box) < pageLimits().smallestTextHeight && line.size() > 1) continue;
        tops.push_back(piece->box.top);
        bottoms.push_back(piece->box.bottom);
    }
    // With small pieces alone the first one stands for the line, which must therefore not be
    // empty.
    if (tops.empty()) return {line[0]->box.top, line[0]->box.bottom};
    return {medianOf(tops), medianOf(bottoms)};
}

FragmentRow Ln_SplitFragmentAtRow(ScanFragment* fragment, int row) {
    Ln_SplitSpanFeed feed(*fragment, row);
    FragmentScanState scan{};
    Frag_InitScanState(scan, Connectivity::Eight);
    FragmentRow pieces;
    for (ScanFragment* piece = nullptr; Frag_ScanNext(piece, scan, feed) == 0 && piece;) {
        piece->flags |= FragFlag::CutAtRow;
        pieces.push_back(piece);
    }
    Frag_DestroyFragment(fragment);
    std::ranges::stable_sort(pieces, {}, [](const ScanFragment* piece) { return piece->box.left; });
    return pieces;
}

bool areJoinedBy(const ScanFragment& fragment, const LetterRows& upper, const LetterRows& lower) {
    const int border = (upper.base + lower.top) / 2, letter = std::min(upper.height(), lower.height());
    const bool isBracket = 4 * Box_Width(fragment.box) < Box_Height(fragment.box);
    // With upper base 100, lower top 111 and letters 20 high, the border is row 105: the fragment
    // must start at row 94 or higher and end at 116 or lower.
    return !isBracket && Box_Height(fragment.box) > 2 * letter && 2 * (border - fragment.box.top) > letter &&
           2 * (fragment.box.bottom - border) > letter;
}

FragmentRow Ln_PartBetweenLines(ScanFragment* fragment, const LetterRows& upper, const LetterRows& lower) {
    if (!areJoinedBy(*fragment, upper, lower)) return {fragment};
    const int border = (upper.base + lower.top) / 2;
    // Where the lines overlap, say base 110 and top 105, both bounds fall on the border, 107, so
    // the range isn't turned round.
    const int from = std::max(std::min(upper.base + 1, border), fragment->box.top + 1);
    const int to = std::min(std::max(lower.top - 1, border), fragment->box.bottom - 1);
    return Ln_SplitFragmentAtRow(fragment, thinnestRow(*fragment, from, to));
}
