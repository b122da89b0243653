/*
 * Collects the components that an extraction reports into one CcrObject. The entry points set up a
 * cursor that yields the runs, or the gaps, of one row after the other, and extractRows hands it
 * to the extractor together with a report that filters and stores. A mask is first turned into a
 * run list and then treated like any region.
 */
#include "imaging/components/ComponentRecords.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/runs/RunPainting.h"
#include "imaging/runs/RunSupplies.h"

#include <algorithm>
#include <limits>

namespace {

// The returned report holds references, so object and options must outlive it. It gives 0 for a
// rejected component too, since any other code would end the extraction.
ComponentReport keeperFor(CcrObject& object, const CcrOptions& options) {
    return [&](const FoundComponent& found) {
        if (options.filter && !options.filter(found)) return 0;
        RunList runs{};
        // The chain lasts only as long as the report, so the list has to be made now.
        if (found.runs) runs = Run_ListFromChain(found.runs, found.height, found.runCount, found.top);
        // The id is the number of components kept so far, so rejected ones leave no gaps.
        object.components.push_back({int(object.components.size()), found.left, found.top, found.width, found.height,
                                     found.pixels, found.runCount, found.seedColumn, found.seedRow, std::move(runs)});
        return 0;
    };
}

// With rowShift 2 and rowOffset 1, region row 5 begins at image row (5 + 1) * 4 = 24.
int imageRowOf(int regionRow, const RegionPlacement& place) {
    return (regionRow + place.rowOffset) * (1 << place.rowShift);
}

constexpr int mostRunsPerRow = 16, unlimited = std::numeric_limits<int>::max();

void extractRows(int firstRow, int rows, const RunSupply& supply, const CcrOptions& options, CcrObject& object,
                 int mostRuns = unlimited) {
    IpCcContext context;
    int supplyCode, reportCode;
    const auto extract = options.keepsRuns ? Ip_CcRuns2 : Ip_BoundBoxes2;
    extract(context, firstRow, rows, {options.connectivity, options.minWidth, options.minHeight, mostRuns}, supply,
            supplyCode, keeperFor(object, options), reportCode);
}

}

CcrObject Ccr_CreateFromBitmap(const Bitmap& bitmap, const CcrOptions& options) {
    return Ccr_CreateFromPart(bitmap, wholeOf(bitmap), options);
}

CcrObject Ccr_CreateFromPart(const Bitmap& bitmap, const Box& part, const CcrOptions& options) {
    WindowCursor cursor = Run_InitSpanCursor(imageRows(bitmap), part, 0);
    const auto next = options.ofGaps ? Run_NextSpanGaps : Run_NextSpanRuns;
    CcrObject object;
    // The extractor counts rows itself from part.top, so the cursor must start at that row too.
    // The bottom is inclusive: 10 to 19 makes 10 rows.
    extractRows(
        part.top, part.bottom - part.top + 1, [&](RowRuns& runs) { return next(cursor, runs); }, options, object);
    return object;
}

CcrObject Ccr_CreateWithContext(const Bitmap& bitmap, const RunList& region, const RegionPlacement& place,
                                const CcrOptions& options) {
    BitRowCursor cursor = Run_InitBitRowCursor(imageRows(bitmap), region, place.columnShift, place.rowShift,
                                               place.columnOffset, place.rowOffset);
    const int firstRow = imageRowOf(region.firstRow, place);
    // Converting the row after the region's last one takes in all image rows of that last one:
    // region rows 0 to 9 at shift 2 end before image row 40.
    const int endRow = std::min(imageRowOf(region.firstRow + region.rowCount, place), bitmap.height);
    const auto next = options.ofGaps ? Run_NextBitRowGaps : Run_NextBitRowRuns;
    const auto supply = [&](RowRuns& runs) { return next(cursor, runs); };
    CcrObject object;
    // The limit is on the whole component: in an image of 1000 rows it may have 16000 runs,
    // however they are spread.
    const int mostRuns = options.keepsRuns ? mostRunsPerRow * bitmap.height : unlimited;
    extractRows(firstRow, endRow - firstRow, supply, options, object, mostRuns);
    return object;
}

CcrObject Ccr_CreateForBitmap(const Bitmap& bitmap, const Bitmap& mask, const RegionPlacement& place,
                              const CcrOptions& options) {
    RunList region;
    Bm_ToRunList(mask, region);
    return Ccr_CreateWithContext(bitmap, region, place, options);
}

int Ccr_PaintComponent(const CcrComponent& component, Bitmap& bitmap, int place) {
    if (component.runs.rowCount == 0) return -1;
    const bool toCorner = place == PaintAt::Corner;
    // toCorner counts as 0 or 1, so left and top are passed for Corner and zeros otherwise.
    return Pg_PaintObjectRuns(&component.runs, bitmap, toCorner * component.left, toCorner * component.top, 0, 0);
}
