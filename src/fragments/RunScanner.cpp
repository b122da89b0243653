#include "fragments/RunScanner.h"

#include "engine/EngineErrors.h"
#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "fragments/ScanFragmentPool.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <limits>

// Ink that the next row may still add to.
struct OpenFragment {
    std::vector<SpanCell*> cells;
    Box box;
    int ink = 0, region = 0, loops = 0;
    int frontRuns = 0; // it is finished when none is left
    bool isPiece = false, isFinished = false;
    std::shared_ptr<OpenFragment> mergedInto;
};

namespace {

using Owner = std::shared_ptr<OpenFragment>;

constexpr int noRow = std::numeric_limits<int>::min();
constexpr int openGap = std::numeric_limits<int>::max(); // has no ink above it
constexpr int lowestHole = 3;                            // rows
constexpr size_t mostRunsInPause = 999;                  // of a fragment that stays open between two batches
constexpr int unknownSupplyCode = 1012;

struct ScanLimits {
    int tallest = 199; // rows beyond the first
    int fetchRetries = 100;
};
ScanLimits limits;

void appendFinished(FragmentScanState& state, ScanFragment* fragment) {
    (state.firstFinished ? state.lastFinished->next : state.firstFinished) = fragment;
    state.lastFinished = fragment;
}

// What the run belongs to now; null when that is finished.
Owner ownerOf(FrontRun& run) {
    while (run.owner->mergedInto) run.owner = run.owner->mergedInto;
    return run.owner->isFinished ? nullptr : run.owner;
}

void hand(FragmentScanState& state, OpenFragment& fragment) {
    fragment.isFinished = true;
    const Box& box = fragment.box;
    const bool isSpeck = box.bottom - box.top < state.smallestHeight && box.right - box.left < state.smallestWidth;
    if (isSpeck) {
        for (SpanCell* cell : fragment.cells) spanPool().give(cell);
        state.openInk -= fragment.ink;
        return;
    }
    std::sort(fragment.cells.begin(), fragment.cells.end(), [](const SpanCell* a, const SpanCell* b) {
        return a->row != b->row ? a->row < b->row : a->first < b->first;
    });
    ScanFragment* finished = newScanFragment(box, fragment.ink, fragment.region);
    for (SpanCell* cell : fragment.cells) appendCell(*finished, cell);
    finished->loops = fragment.loops;
    if (fragment.isPiece) finished->flags |= FragFlag::Cut;
    appendFinished(state, finished);
}

void cut(FragmentScanState& state, OpenFragment& fragment) {
    fragment.isPiece = true;
    hand(state, fragment);
}

void passRun(FragmentScanState& state, FrontRun& run) {
    if (const Owner owner = ownerOf(run); owner && --owner->frontRuns == 0) hand(state, *owner);
}

int gapTopBefore(const FragmentScanState& state, size_t runAbove) {
    return runAbove < state.above.size() ? state.above[runAbove].gapTop : openGap;
}

void passRunAbove(FragmentScanState& state) {
    passRun(state, state.above[state.next++]);
    state.gapTop = std::min(state.gapTop, gapTopBefore(state, state.next));
}

void passAll(FragmentScanState& state) {
    while (state.next < state.above.size()) passRun(state, state.above[state.next++]);
    for (FrontRun& run : state.current) passRun(state, run);
    state.above.clear();
    state.current.clear();
    state.next = 0;
    state.row = noRow;
}

void startRow(FragmentScanState& state, int row) {
    if (row != state.row + 1) passAll(state);
    while (state.next < state.above.size()) passRun(state, state.above[state.next++]);
    std::swap(state.above, state.current);
    state.current.clear();
    state.next = 0;
    state.row = row;
    state.gapTop = openGap;
}

void merge(Owner& into, const Owner& other) {
    if (into->cells.size() < other->cells.size()) into->cells.swap(other->cells);
    into->cells.insert(into->cells.end(), other->cells.begin(), other->cells.end());
    Box_Union(into->box, other->box);
    into->ink += other->ink;
    into->loops += other->loops;
    into->frontRuns += other->frontRuns;
    into->isPiece |= other->isPiece;
    other->cells.clear();
    other->mergedInto = into;
}

// Joins the fragments of the runs above from state.next to the end. Null: none of them can still grow.
Owner joinTouched(FragmentScanState& state, size_t end) {
    Owner joined;
    for (size_t i = state.next; i < end; ++i) {
        FrontRun& run = state.above[i];
        const Owner owner = ownerOf(run);
        if (!owner) continue;
        if (state.row - owner->box.top > limits.tallest)
            cut(state, *owner);
        else if (!joined)
            joined = owner;
        else if (joined != owner)
            merge(joined, owner);
        else
            joined->loops += state.row - run.gapTop >= lowestHole;
    }
    return joined;
}

void addCell(OpenFragment& fragment, SpanCell* cell) {
    Box_Union(fragment.box, {.left = cell->first, .top = cell->row, .right = cell->last, .bottom = cell->row});
    fragment.ink += cell->last - cell->first + 1;
    fragment.cells.push_back(cell);
    ++fragment.frontRuns;
}

void addRun(FragmentScanState& state, SpanCell* cell) {
    const int length = cell->last - cell->first + 1, slack = state.eightConnected;
    state.openInk += length;
    if (cell->row != state.row) startRow(state, cell->row);
    while (state.next < state.above.size() && state.above[state.next].last + slack < cell->first) passRunAbove(state);

    size_t endOfTouched = state.next;
    while (endOfTouched < state.above.size() && state.above[endOfTouched].first <= cell->last + slack) ++endOfTouched;
    const bool isTouching = endOfTouched > state.next;
    if (!isTouching && length <= state.longestIsolatedRun) {
        state.openInk -= length;
        spanPool().give(cell);
        return;
    }
    Owner owner = joinTouched(state, endOfTouched);
    if (!owner) {
        owner = std::make_shared<OpenFragment>();
        owner->region = state.region;
        owner->isPiece = isTouching;
    }
    addCell(*owner, cell);
    state.current.push_back({cell->first, cell->last, state.gapTop, owner});
    while (state.next + 1 < endOfTouched)
        passRun(state, state.above[state.next++]); // the last may touch the next run too
    state.gapTop = isTouching ? state.row : gapTopBefore(state, state.next);
}

// Frees span cells between two batches.
void cutLargeFragments(FragmentScanState& state) {
    for (auto* runs : {&state.above, &state.current})
        for (size_t i = runs == &state.above ? state.next : 0; i < runs->size(); ++i)
            if (const Owner owner = ownerOf((*runs)[i]); owner && owner->cells.size() > mostRunsInPause)
                cut(state, *owner);
}

void finish(FragmentScanState& state, int code) {
    switch (code) {
    case ScanEnd::NothingNow: break;
    case ScanEnd::BatchEnd: cutLargeFragments(state); break;
    case ScanEnd::AskAgain:
    case ScanEnd::RegionChange:
    case ScanEnd::Stopped:
    case ScanEnd::UsedUp: passAll(state); break;
    default: Eng_RaiseError(unknownSupplyCode);
    }
    if (state.marksUnfinished)
        for (ScanFragment* open = state.firstFinished; open; open = open->next) open->flags |= FragFlag::Unfinished;
    ScanFragment* end = scanFragmentPool().take();
    end->endCode = code;
    appendFinished(state, end);
}

void scanRun(FragmentScanState& state, SpanSupply& supply) {
    if (Eng_StopRequested()) return finish(state, ScanEnd::Stopped);
    SpanCell* cell = nullptr;
    int region = 0, code = supply.next(cell, region);
    for (int tries = 1; code == ScanEnd::AskAgain && tries < limits.fetchRetries; ++tries)
        code = supply.next(cell, region);
    if (code != 0) return finish(state, code);
    if (state.region != 0 && state.region != region) finish(state, ScanEnd::RegionChange);
    state.region = region;
    addRun(state, cell);
}

ScanFragment* takeFinished(FragmentScanState& state) {
    ScanFragment* first = state.firstFinished;
    state.firstFinished = first->next;
    first->next = nullptr;
    return first;
}

}

void Frag_SetJoinGap(int rows) { limits.tallest = rows - 1; }
void Frag_SetFetchRetries(int count) { limits.fetchRetries = count; }

void Frag_InitScanState(FragmentScanState& state, int connectivity) {
    state = {};
    state.eightConnected = connectivity == Connectivity::Eight;
    state.longestIsolatedRun = Eng_IsLowResolution() ? 0 : 1;
    state.smallestHeight = state.smallestWidth = 2;
    state.row = noRow;
}

void Frag_SetScanPair(int smallestWidth, int smallestHeight, FragmentScanState& state) {
    state.smallestWidth = std::max(smallestWidth, 0);
    state.smallestHeight = std::max(smallestHeight, 0);
}

int Frag_ScanNext(ScanFragment*& fragment, FragmentScanState& state, SpanSupply& supply) {
    while (!state.firstFinished) scanRun(state, supply);
    fragment = takeFinished(state);
    if (const int code = fragment->endCode; code < 0) {
        Frag_DestroyFragment(fragment);
        fragment = nullptr;
        return code;
    }
    if (!state.eightConnected) fragment->flags |= FragFlag::FourConnected;
    if (!(fragment->flags & FragFlag::FreedFromStroke)) state.openInk -= fragment->ink;
    return 0;
}

int Frag_MinPosInGroup(const FragmentScanState& state) {
    int highest = -1;
    const auto consider = [&highest](int row) { highest = highest < 0 ? row : std::min(highest, row); };
    for (const ScanFragment* fragment = state.firstFinished; fragment; fragment = fragment->next)
        if (fragment->endCode == 0 && fragment->region == state.firstFinished->region) consider(fragment->box.top);
    if (state.firstFinished) return highest;
    for (const auto* runs : {&state.above, &state.current}) {
        for (const FrontRun& run : *runs) {
            const OpenFragment* owner = run.owner.get();
            while (owner->mergedInto) owner = owner->mergedInto.get();
            if (!owner->isFinished) consider(owner->box.top);
        }
    }
    return highest;
}

void Frag_FreeFrontList(FragmentScanState& state) {
    for (auto* runs : {&state.above, &state.current}) {
        for (FrontRun& run : *runs) {
            const Owner owner = ownerOf(run);
            if (!owner) continue;
            for (SpanCell* cell : owner->cells) spanPool().give(cell);
            owner->isFinished = true;
        }
        runs->clear();
    }
    state.next = 0;
    state.row = noRow;
}
