/*
 * Joins regions by bookkeeping and leaves the label map alone until the end. RegionMerger notes
 * for each handle who has taken it over, ownerOf follows these links, and relabel writes the final
 * owners into the map in one go. The free functions measure regions by their outlines for the
 * merging steps.
 */
#include "pipeline/regions/RegionMerging.h"

#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <functional>
#include <numeric>

RegionMerger::RegionMerger(const Bitmap& largePrint)
    : large(largePrint), owners(highestHandle + 1), prints(highestHandle + 1) {
    // A label that owns itself ends the search in ownerOf. If 7 goes to 5 and 5 then to 3, label 7
    // leads over 5 to 3; dropped regions lead to 0, which stays its own owner.
    std::iota(owners.begin(), owners.end(), 0);
}

void RegionMerger::merge(int region, int other) {
    merge(region, other, Pg_MergeOutlines(outlineOf(region), outlineOf(other), false));
}

void RegionMerger::merge(int region, int other, const Outline& merged) {
    give(other, region);
    Obj_SetAttrs(region, {}, &merged);
    // The stored print lacks the area just taken over, so printOf must work it out again.
    prints[region].reset();
}

void RegionMerger::drop(int region) { give(region, 0); }

void RegionMerger::give(int region, int taker) {
    // The watch is called before the deletion, while the region can still be looked up.
    if (Pg_MergeWatch()) Pg_MergeWatch()(step, region, taker);
    owners[region] = taker;
    hasChanges = true;
    Obj_Delete(region);
}

const ZonePrint& RegionMerger::printOf(int zone) {
    if (prints[zone]) return *prints[zone];
    // The second box is derived from the first so that the part of the large print matches the
    // doubled area, in which each map cell becomes two by two cells.
    const Box cells = Pg_BoxAtLevel(outlineOf(zone).box, 1), box = Pg_BoxAtLevel(Pg_BoxOnPage(cells, 1), 2);
    Bitmap area = Bm_Create(Box_Width(cells), Box_Height(cells));
    for (int y = 0; y < area.height; y++) {
        const uint16_t* labels = Pg_LabelMap().plane.wordRow(cells.top + y) + cells.left;
        for (int x = 0; x < area.width; x++)
            if (ownerOf(labels[x]) == zone) Bm_SetBit(area.row(y), x);
    }
    return prints[zone].emplace(zonePrint(common(partOf(large, box), doubled(area)), {box.left, box.top}));
}

void RegionMerger::relabel(PageImageDescriptor& map) const {
    if (!hasChanges) return;
    for (int y = 0; y < map.height; y++)
        for (int x = 0; x < map.width; x++) map.plane.wordRow(y)[x] = uint16_t(ownerOf(map.plane.wordRow(y)[x]));
}

int widthOf(int region) { return leftToRight(outlineOf(region).box) + 1; }
int heightOf(int region) { return topToBottom(outlineOf(region).box) + 1; }
int64_t boxAreaOf(int region) { return rectArea(outlineOf(region).box); }
int64_t sharedArea(int a, int b) { return Pg_BoxOverlapArea(outlineOf(a), outlineOf(b)); }

std::vector<int> largestFirst(std::vector<int> regions) {
    std::ranges::stable_sort(regions, std::greater(), boxAreaOf);
    return regions;
}

ZonesExtent zonesExtent() {
    const PageImageDescriptor& map = Pg_LabelMap();
    return {Box_Width(map.zoneBounds) << map.xShift, Box_Height(map.zoneBounds) << map.yShift};
}
