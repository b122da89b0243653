/*
 * Merges zones that follow each other down a column with nothing between them. For each column the
 * zones are gathered afresh and sorted from top to bottom; the column is skipped if neighbours in
 * that order stand side by side. A walk downwards then joins each zone to the one above it, unless
 * another region, a ruling or light print lies in the box around both.
 */
#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

std::vector<int> zonesIn(const Box& column) {
    std::vector<int> zones = Obj_Handles(Select::Zone);
    // The centre decides where a zone belongs, so it may jut out a little, but one wider than the
    // column is left out even if centred in it.
    std::erase_if(zones, [&](int zone) {
        const Box& box = outlineOf(zone).box;
        return centreColumn(box) < column.left || centreColumn(box) > column.right || centreRow(box) < column.top ||
               centreRow(box) > column.bottom || Box_Width(box) > Box_Width(column);
    });
    std::ranges::stable_sort(zones, {}, [](int zone) { return outlineOf(zone).box.top; });
    return zones;
}

// Light print on dark ground becomes regions of its own later.
bool holdsLightPrint(const Box& box, const PassImages& images) {
    if (!images.inverted) return false;
    const int columnShift = Pg_ScaleLevelX(1), rowShift = Pg_ScaleLevelY(1);
    for (int y = box.top >> rowShift; y <= box.bottom >> rowShift; y++)
        if (inkInRange(images.inverted.row(y), box.left >> columnShift, box.right >> columnShift)) return true;
    return false;
}

// What looks like one column may be several, of which some are in step.
bool areBelowEachOther(const std::vector<int>& zones) {
    for (size_t i = 1; i < zones.size(); i++) {
        const Box &above = outlineOf(zones[i - 1]).box, &below = outlineOf(zones[i]).box;
        // Needs the order by top edge. Heights of 40 and 100 may share 20 rows, half of the lower
        // zone, but not 21.
        if (2 * sharedRows(above, below) > std::min(Box_Height(above), Box_Height(below))) return false;
    }
    return true;
}

bool areNeighbours(int above, int below, const PassImages& images) {
    // A copy, so that the union leaves the zone's own outline as it is.
    Box both = outlineOf(above).box;
    Box_Union(both, outlineOf(below).box);
    const auto isBetween = [&](int other) {
        return other != above && other != below && Rect_Intersects(outlineOf(other).box, both);
    };
    return std::ranges::none_of(regionsAndRulings(), isBetween) && !holdsLightPrint(both, images);
}

} // namespace

void joinBlocksInColumns(RegionMerger& merger, const std::vector<Box>& columns, const PassImages& images) {
    for (const Box& column : columns) {
        const std::vector<int> zones = zonesIn(column);
        if (!areBelowEachOther(zones)) continue;
        int above = 0;
        for (const int zone : zones) {
            // After a merge, above keeps its handle and is compared with the next zone too, so a
            // run of blocks gathers in its topmost zone. If the two may not join, the lower one
            // starts a new run.
            if (above && areNeighbours(above, zone, images))
                merger.merge(above, zone);
            else
                above = zone;
        }
    }
}
