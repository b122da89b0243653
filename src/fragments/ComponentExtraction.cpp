/*
 * Turns rows of runs into fragments, one for each connected component that a filter keeps. The
 * runs come from a bitmap through a window or a mask, from a fragment that is to be cut, or from a
 * run graph. Each way builds a supply that yields the runs of one row per call, and extract joins
 * it with a scanner and a FragmentMaker, which fills the container. A FragmentSource must go
 * through Frag_InitSource first, then get its window or mask.
 */
#include "fragments/ComponentExtraction.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/runs/RunSupplies.h"

#include <algorithm>

namespace {

int connectivityOf(bool eightConnected) { return eightConnected ? Connectivity::Eight : Connectivity::Four; }

struct ScanRows {
    int first, count;
};

// Makes fragments of the components that are reported.
class FragmentMaker {
public:
    FragmentMaker(OCR::FragmentContainer& container, int howConnected, const FragmentFilter& keeps = {},
                  int offsetOfRows = 0)
        : target(container), connectivity(howConnected), filter(keeps), rowOffset(offsetOfRows) {}

    // Called with each component the scanner reports. Keep and Stop are separate bits, so a filter
    // can take a fragment and end the scan with it, or end it without; an empty filter keeps
    // everything.
    int operator()(const FoundComponent& found) const {
        auto fragment = std::make_shared<FragmentRecord>();
        fragment->box = boxOf(found);
        fragment->ink = int(found.pixels);
        fragment->runCount = found.runCount;
        fragment->eightConnected = connectivity == Connectivity::Eight;
        fragment->rowOffset = rowOffset;
        // Runs are copied only if the scan delivered them; otherwise the fragment has just its box
        // and its counts.
        if (found.runs) fragment->runs = Run_ListFromChain(found.runs, found.height, found.runCount, found.top);
        const unsigned verdict = filter ? filter(*fragment) : unsigned(Extract::Keep);
        if (verdict & Extract::Keep) target.append(std::move(fragment));
        return verdict & Extract::Stop;
    }

private:
    OCR::FragmentContainer& target;
    int connectivity;
    // Only a reference: a filter made from {} lives until the end of the full expression, so a
    // maker that uses one has to be built within the call to extract, as the functions below do.
    const FragmentFilter& filter;
    int rowOffset;
};

void extract(IpCcContext& context, ScanRows rows, int connectivity, const RunSupply& supply, const FragmentMaker& maker,
             ScanMode mode) {
    constexpr int mostRuns = 1000000; // what has more is noise, and putting it in order takes long
    int supplyCode = 0, reportCode = 0;
    // Both scanners take the same arguments; the one for boxes serves when the runs themselves are
    // not needed.
    const auto scan = mode == ScanMode::WithRuns ? Ip_CcRuns2 : Ip_BoundBoxes2;
    scan(context, rows.first, rows.count, {.connectivity = connectivity, .mostRuns = mostRuns}, supply, supplyCode,
         maker, reportCode);
}

void extractBeneathMask(const FragmentSource& source, const FragmentMaker& maker, int connectivity, ScanMode mode) {
    const RunList& mask = *source.mask;
    BitRowCursor cursor = Run_InitBitRowCursor(source.allocator->image, mask, source.columnShift, source.rowShift,
                                               source.columnOffset, source.rowOffset);
    // For an inverted source the gaps between the runs are the ink.
    const auto next = source.inverted ? Run_NextBitRowGaps : Run_NextBitRowRuns;
    // Mask rows become bitmap rows: firstRow 3 with offset -1 and shift 2 starts at row 8, and 5
    // mask rows cover 20.
    extract(
        source.allocator->components,
        {(mask.firstRow + source.rowOffset) * (1 << source.rowShift), mask.rowCount << source.rowShift}, connectivity,
        [&](RowRuns& runs) { return next(cursor, runs); }, maker, mode);
}

void extractInWindow(const FragmentSource& source, const FragmentMaker& maker, int connectivity, ScanMode mode) {
    if (Box_Height(source.window) == 0) return;
    WindowCursor cursor = Run_InitSpanCursor(source.allocator->image, source.window, source.columnOffset);
    const auto next = source.inverted ? Run_NextSpanGaps : Run_NextSpanRuns;
    // The cursor reads the rows of the window itself; rowOffset only shifts the numbers under
    // which they are scanned, and so the boxes of the fragments.
    extract(
        source.allocator->components, {source.window.top + source.rowOffset, Box_Height(source.window)}, connectivity,
        [&](RowRuns& runs) { return next(cursor, runs); }, maker, mode);
}

}

void Frag_InitSource(FragmentSource& source, SpanAllocator& allocator, int connectivity) {
    // Resets all other fields too, so anything set before this call is lost. The allocator is only
    // pointed to and must outlive the source.
    source = {};
    source.allocator = &allocator;
    source.eightConnected = connectivity == Connectivity::Eight;
}

void Frag_SetSourceBitmap(FragmentSource& source, std::shared_ptr<const RunList> mask, int columnShift, int rowShift,
                          int columnOffset, int rowOffset) {
    source.mask = std::move(mask);
    source.window = {};
    source.columnShift = columnShift;
    source.rowShift = rowShift;
    source.columnOffset = columnOffset;
    source.rowOffset = rowOffset;
}

void Frag_SetScanWindow(FragmentSource& source, const Box& window, int columnOffset, int rowOffset) {
    // Without a mask Frag_ExtractComponents takes the way through the window. The shifts keep
    // their values but are not read there.
    source.mask = nullptr;
    source.window = window;
    source.columnOffset = columnOffset;
    source.rowOffset = rowOffset;
}

void Frag_ExtractComponents(const FragmentSource& source, OCR::FragmentContainer& fragments, ScanMode mode,
                            const FragmentFilter& filter) {
    const int connectivity = connectivityOf(source.eightConnected);
    const FragmentMaker maker(fragments, connectivity, filter);
    if (source.mask)
        extractBeneathMask(source, maker, connectivity, mode);
    else
        extractInWindow(source, maker, connectivity, mode);
}

// The given row goes to the upper part. Either part may fall into several fragments, as it is
// scanned afresh for connected ink.
void Frag_SplitAtRow(const FragmentRecord& fragment, OCR::FragmentContainer& upper, OCR::FragmentContainer& lower,
                     int row) {
    const int connectivity = connectivityOf(fragment.eightConnected);
    const Box& box = fragment.box;
    // A row outside the box puts everything on one side: for rows 10 to 20, row 5 becomes 9 and
    // all goes to lower, row 30 becomes 20 and all goes to upper. The inner max keeps the limits
    // in order for an empty box, which std::clamp requires.
    row = std::clamp(row, box.top - 1, std::max(box.bottom, box.top - 1));
    IpCcContext context;
    const auto extractRows = [&](int first, int last, OCR::FragmentContainer& part) {
        // Counts the rows by itself, so it relies on being called once per row from the first one
        // down.
        const auto supply = [&, next = first](RowRuns& runs) mutable {
            const auto ink = runsOfRow(fragment.runs, next++);
            runs.assign(ink.begin(), ink.end());
            return 0;
        };
        // The pieces take over connectivity and rowOffset, so ink joined only at corners holds
        // together as it did before.
        extract(context, {first, last - first + 1}, connectivity, supply,
                FragmentMaker(part, connectivity, {}, fragment.rowOffset), ScanMode::WithRuns);
    };
    if (row >= box.top) extractRows(box.top, row, upper);
    if (row < box.bottom) extractRows(row + 1, box.bottom, lower);
}

// Takes the ink between two rows, both included, cut to the box of the fragment. The fragment
// itself stays as it is.
void Frag_ExtractRowBand(const FragmentRecord& fragment, OCR::FragmentContainer& pieces, int firstRow, int lastRow,
                         int shortestRun) {
    firstRow = std::max(firstRow, fragment.box.top);
    lastRow = std::min(lastRow, fragment.box.bottom);
    if (firstRow > lastRow) return;
    IpCcContext context;
    const auto supply = [&, next = firstRow](RowRuns& runs) mutable {
        // Dropping short runs breaks thin bridges, so parts joined only by them come out as
        // separate pieces; with shortestRun 4 a run 4..6 goes, being 3 long. The runs are
        // appended, so the list has to arrive empty.
        for (const ColumnSpan& run : runsOfRow(fragment.runs, next++))
            if (run.last - run.first + 1 >= shortestRun) runs.push_back(run);
        return 0;
    };
    // The pieces are joined by sides only, even if the fragment was eight-connected.
    extract(context, {firstRow, lastRow - firstRow + 1}, Connectivity::Four, supply,
            FragmentMaker(pieces, Connectivity::Four, {}, fragment.rowOffset), ScanMode::WithRuns);
}

void Frag_ExtractFromRowTable(const DkRunGraph& graph, OCR::FragmentContainer& pieces, int label,
                              const FragmentFilter& filter) {
    // front and back below need at least one row.
    if (graph.rows.empty()) return;
    IpCcContext context;
    ListCursor cursor = Run_InitListCursor(graph, label);
    // Covers the whole range between the first and the last entry, which must be in ascending
    // order: rows 3, 4 and 8 give first 3 and count 6.
    const ScanRows rows{graph.rows.front().row, graph.rows.back().row - graph.rows.front().row + 1};
    extract(
        context, rows, Connectivity::Four, [&](RowRuns& runs) { return Run_NextListRuns(cursor, runs); },
        FragmentMaker(pieces, Connectivity::Four, filter), ScanMode::WithRuns);
}
