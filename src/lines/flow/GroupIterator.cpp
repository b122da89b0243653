/*
 * Turns the fragment groups of each region into raw lines, one step per call of Grp_IterNext,
 * after Grp_IterInit has entered the first region. A group is first checked for noise and for
 * enough span cells, then divided into stacked lines, then at changes of size, and what remains
 * becomes a chain of scan fragments. Parts that belong together carry the same partOf number,
 * drawn from a counter of the current run. Where a region has a GroupingPass, that supplies the
 * lines instead.
 */
#include "lines/flow/GroupIterator.h"

#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "fragments/EdgeInk.h"
#include "fragments/FragmentMarks.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/GroupMetrics.h"
#include "fragments/RunScanner.h"
#include "fragments/ScanFragmentPool.h"
#include "fragments/SpanStore.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"
#include "lines/cutting/SizeChanges.h"
#include "lines/cutting/StackedLines.h"
#include "lines/finder/FinderChoice.h"
#include "lines/finder/GroupingPass.h"
#include "lines/flow/LineLook.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/WordFeed.h"
#include "text/PendingWords.h"

#include <vector>

namespace {

// Asked both on entering a region and on leaving it.
bool keepsGroups = false;

void enterNextRegion(GroupIterator& iterator) {
    iterator.region = iterator.regions->next();
    iterator.groups = nullptr;
    iterator.grouping = nullptr;
    // Any handle that isn't positive becomes 0, which Grp_IterNext takes for the end of the page.
    if (iterator.region <= 0) {
        iterator.region = 0;
        return;
    }
    iterator.groups = Grp_GetRegionFragmentGroups(iterator.region);
    iterator.position = iterator.groups->records.begin();
    RegionObject* region = Obj_At(iterator.region);
    if (region && Ln_ChooseLineFinder(*iterator.groups) == LineFinder::BySizes)
        iterator.grouping = std::make_shared<GroupingPass>(iterator.region);
    if (region && region->type == ObjectType::Text) Grp_MarkSeparatedFragments(iterator.region);
    // With the region's reference gone, the iterator can be the sole owner of the list, and only
    // then does Grp_IterNext erase lines.
    if (region && !keepsGroups) region->groups = nullptr; // they are used up line by line
}

bool isNoise(const FragmentGroupRecord& line) {
    if (line.stats.isRowOfSigns) return false;
    std::vector<Box> pieces;
    for (const auto& fragment : line.main) pieces.push_back(fragment->box);
    return looksLikeNoise(pieces);
}

// One cell for each run, as takeCells uses them. Dividing the line later doesn't change the sum,
// so one check covers all its parts.
int cellsNeeded(const FragmentGroupRecord& line) {
    int runs = 0;
    for (const auto& fragment : line.main) runs += fragment->runCount;
    return runs;
}

uint32_t flagsOf(const FragmentRecord& fragment) {
    uint32_t flags = 0;
    if (fragment.sizeClass == SizeClass::TallInitial) flags |= FragFlag::TallInitial;
    if (fragment.sizeClass == SizeClass::FreedFromStroke) flags |= FragFlag::FreedFromStroke;
    if (fragment.cellParity) flags |= FragFlag::CellParity;
    return flags;
}

// Cells are taken without a check, so enough must be free beforehand. The bottom row belongs to
// the box.
void takeCells(ScanFragment& target, const FragmentRecord& fragment) {
    for (int row = fragment.box.top; row <= fragment.box.bottom; ++row) {
        for (const ColumnSpan& run : runsOfRow(fragment.runs, row)) {
            SpanCell* cell = spanPool().take();
            *cell = {nullptr, nullptr, row, run.first, run.last};
            appendCell(target, cell);
        }
    }
}

// Keeps the order of the line. Null if no fragment is left, and then deliver makes no line.
ScanFragment* Grp_GroupToScanFragments(FragmentGroupRecord& line, int region) {
    const RegionObject* object = Obj_At(region);
    const bool isInverted = object && object->mark == ObjectMark::Inverted;
    ScanFragment* first = nullptr;
    ScanFragment** end = &first;
    for (const auto& fragment : line.main) {
        if (!Frag_GetRuns(*fragment)) continue;
        ScanFragment* scanned = Grp_NewScanFragment(*fragment, region);
        // Edge ink is measured on the scan fragment, so it has to be built first and destroyed if
        // it is rejected.
        if (isInverted && Pg_MeasureBoxEdgeInk(*scanned)) {
            Frag_DestroyFragment(scanned);
            continue;
        }
        *end = scanned;
        end = &scanned->next;
    }
    return first;
}

std::vector<Box> boxesOf(const FragmentGroupRecord& line) {
    std::vector<Box> boxes;
    for (const auto& fragment : line.main) boxes.push_back(fragment->box);
    return boxes;
}

struct Share {
    // Lines with the same number belong together; 0 stands for none.
    int partOf = 0;
    bool isWhole = false; // joins no other line
};

void deliver(int region, FragmentGroupRecord& line, Share share) {
    if (ScanFragment* fragments = Grp_GroupToScanFragments(line, region))
        Ln_NewLineWithWordchunk(fragments, share.isWhole, &line.stats, share.partOf);
}

// Letters of quite different sizes have spaces, strokes and heights of their own: they are read as lines of their own.
void deliverBySizes(int region, FragmentGroupRecord& line, Share share) {
    std::vector<size_t> ends = Ln_FindSizeChanges(boxesOf(line));
    if (ends.empty()) return deliver(region, line, share);
    // Each end is the index after the last fragment of a piece. With 7 fragments and a change at
    // 3, the ends 3 and 7 give pieces of 3 and 4.
    ends.push_back(line.main.size());
    // A number from an earlier division is kept, so that all pieces stay with the same line.
    if (!share.partOf) share.partOf = ++currentRun().feed.linesInParts;
    auto piece = line.main.begin();
    for (size_t taken = 0; const size_t end : ends) {
        FragmentGroupRecord part{};
        for (; taken < end; ++taken) part.main.push_back(*piece++);
        // The part starts with empty measures, and deliver passes them on, so they are computed
        // anew with the skew of the whole line.
        Grp_ComputeLineMetrics(part, line.stats.skew);
        deliver(region, part, share);
    }
}

std::vector<Box> levelBoxesOf(const FragmentGroupRecord& line) {
    std::vector<Box> boxes;
    for (const auto& fragment : line.main) boxes.push_back(movedBy(fragment->box, 0, fragment->rowOffset));
    return boxes;
}

// What stands beside two lines leaves with the upper one.
void deliverLines(int region, FragmentGroupRecord& line, Share share = {}) {
    if (line.stats.isRowOfSigns) return deliver(region, line, share);
    if (line.stats.isLargePrint) return deliver(region, line, {.partOf = share.partOf, .isWhole = true});
    // One entry for each fragment in the order of the line, or none if nothing is stacked.
    const std::vector<RowOfStack> rows = Ln_FindStackedLines(levelBoxesOf(line));
    if (rows.empty()) return deliverBySizes(region, line, share);
    FragmentGroupRecord upper{}, across{}, lower{};
    for (auto row = rows.begin(); const auto& fragment : line.main) {
        FragmentGroupRecord& part = *row == RowOfStack::Upper ? upper : *row == RowOfStack::Lower ? lower : across;
        part.main.push_back(fragment);
        ++row;
    }
    for (FragmentGroupRecord* part : {&upper, &across, &lower})
        if (!part->main.empty()) Grp_ComputeLineMetrics(*part, line.stats.skew);
    if (!share.partOf) share.partOf = ++currentRun().feed.linesInParts;
    share.isWhole = true;
    if (!across.main.empty()) deliverBySizes(region, across, share);
    deliverLines(region, upper, share);
    // The lower line gets no number, so an item number before the stack stays with the upper one.
    // Both go through deliverLines again, which divides taller stacks further.
    deliverLines(region, lower, {.isWhole = true});
}

}

ScanFragment* Grp_NewScanFragment(FragmentRecord& fragment, int region) {
    ScanFragment* scanned = newScanFragment(fragment.box, fragment.ink, region);
    scanned->loops = Frag_GetHoleClass(fragment, Eng_Page().yDpi);
    scanned->flags |= flagsOf(fragment);
    takeCells(*scanned, fragment);
    return scanned;
}

void Grp_KeepGroupsOn() { keepsGroups = true; }
void Grp_KeepGroupsOff() { keepsGroups = false; }

void Grp_IterInit(GroupIterator& iterator, ObjectSource& regions) {
    // Only the address is kept, so the source must outlive the iterator.
    iterator.regions = &regions;
    enterNextRegion(iterator);
}

Supply Grp_IterNext(GroupIterator& iterator) {
    if (iterator.region == 0) return Supply::PageEnd;
    if (iterator.grouping) {
        const Supply code = iterator.grouping->Ln_GroupingPass();
        if (code != Supply::RegionEnd) return code;
        // The pass has already found this region's lines, so its groups are skipped and the region
        // is left below.
        iterator.position = iterator.groups->records.end();
    }
    if (iterator.position == iterator.groups->records.end()) {
        // Remembered because enterNextRegion overwrites it; the groups are cleared after the
        // iterator has let go of them.
        const int left = iterator.region;
        enterNextRegion(iterator);
        if (!keepsGroups) Grp_ClearRegionGroups(left);
        return Supply::RegionEnd;
    }
    const int needed = cellsNeeded(*iterator.position);
    // A line that needs more cells than there can be would wait forever, so it is given up like
    // noise. Delivered then only means that the caller may go on.
    if (needed > Ln_MostSpanCells() || isNoise(*iterator.position)) {
        currentRun().lost(iterator.position->box, "blots");
        ++iterator.position;
        return Supply::Delivered;
    }
    // The position hasn't moved yet, so the next call tries the same line again.
    if (!Ln_EnsureFreeSpans(Wd_HasPending(), needed)) return Supply::NoSpans;

    const auto line = iterator.position++;
    // The number of an item shares its partOf with the next line: if the counter stood at 4, both
    // get 5, and then it returns to 0.
    if (line->stats.isItemNumber) iterator.partOf = ++currentRun().feed.linesInParts;
    deliverLines(iterator.region, *line, {.partOf = iterator.partOf});
    if (!line->stats.isItemNumber) iterator.partOf = 0;
    if (iterator.groups.use_count() == 1) iterator.groups->records.erase(line);
    return Supply::Delivered;
}
