/*
 * Turns the connected regions of a mask into objects of the page and keeps the label map in step
 * with them. Pg_RegisterTracedRegions finds the components, traces the corners of each, has
 * newRegion make an object from them, and fills the component's cells in the map with the handle.
 * With Places::Open the mask is first cut down to cells whose label is not 0. Mask and map share
 * one grid, while outlines are in page pixels.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/outlines/OutlineTracing.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <utility>

namespace {

struct MaskRegion {
    Point start; // its leftmost pixel in the top row
    RunList runs;
};

// From top to bottom
std::vector<MaskRegion> regionsOf(const Bitmap& mask) {
    std::vector<MaskRegion> regions;
    const auto keep = [&](const FoundComponent& found) {
        regions.push_back({{found.seedColumn, found.seedRow},
                           Run_ListFromChain(found.runs, found.height, found.runCount, found.top)});
        return 0;
    };
    int reportCode;
    // Connectivity by sides keeps pieces that meet just at a corner apart, as regions of their
    // own.
    Ip_CcRuns1(imageRows(mask), {Connectivity::Four}, keep, reportCode);
    // Objects are created in this order, by top row and then by column: starts at row 2 column 9,
    // row 5 column 1 and row 5 column 4 follow in that sequence.
    std::ranges::sort(regions, {}, [](const MaskRegion& region) { return std::pair(region.start.y, region.start.x); });
    return regions;
}

Bitmap openPart(const Bitmap& mask, const PageImageDescriptor& map) {
    // Bits are cleared in a copy, because the runs are read from the mask itself and the caller
    // keeps it unchanged.
    Bitmap open = copyOf(mask);
    for (int y = 0; y < map.height; y++)
        forEachRun(mask.row(y), map.width, [&](int first, int last) {
            const uint16_t* cells = map.plane.wordRow(y);
            for (int x = first; x <= last; x++)
                if (!cells[x]) Bm_ClearBitRange(open.row(y), x, x);
        });
    return open;
}

void writeLabel(const RunList& runs, PageImageDescriptor& map, int label) {
    // Both ends of a run belong to it, hence the + 1 below: a run from 4 to 6 fills three cells.
    for (int y = runs.firstRow; y < runs.firstRow + runs.rowCount; y++)
        for (const ColumnSpan& run : runsOfRow(runs, y))
            std::fill(map.plane.wordRow(y) + run.first, map.plane.wordRow(y) + run.last + 1, uint16_t(label));
}

// The rows and columns that round the map up are no part of the page.
Outline pageOutline(std::vector<Point> corners) {
    // On a page 1001 pixels wide, a corner traced at column 1007 is moved to column 1000.
    Outline outline;
    for (Point& corner : corners)
        corner = {std::min(corner.x, Eng_Page().width - 1), std::min(corner.y, Eng_Page().height - 1)};
    outline.corners = std::move(corners);
    // The box comes last, so that it is taken from the corners as they are after clamping and
    // cleaning.
    Pg_CleanOutline(outline);
    Pg_OutlineBox(outline);
    return outline;
}

} // namespace

void Pg_WriteMaskLabel(const Bitmap& mask, PageImageDescriptor& map, int label) {
    for (int y = 0; y < map.height; y++)
        forEachRun(mask.row(y), map.width, [&](int first, int last) {
            std::fill(map.plane.wordRow(y) + first, map.plane.wordRow(y) + last + 1, uint16_t(label));
        });
}

int newRegion(const RegionKind& kind, const Outline& outline) {
    const int form = outline.rects.empty() ? OutlineForm::Corners : OutlineForm::Rectangles;
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = kind.objectClass},
                                 {.id = ObjectAttribute::Type, .value = kind.type},
                                 {.id = ObjectAttribute::Mark, .value = kind.mark},
                                 {.id = ObjectAttribute::OutlineForm, .value = form}};
    return Obj_SetAttrs(Select::NewHandle, entries, &outline);
}

int Pg_RegisterTracedRegions(const Bitmap& mask, PageImageDescriptor& map, Places places, const RegionKind& kind) {
    const Bitmap open = places == Places::Open ? openPart(mask, map) : Bitmap();
    const Bitmap& found = open ? open : mask;
    for (const MaskRegion& region : regionsOf(found)) {
        const Outline outline = pageOutline(tracedCorners(found, region.start, {map.xShift, map.yShift}));
        const int handle = newRegion(kind, outline);
        // Regions registered earlier in the loop keep their objects and labels; undoing them is
        // left to the caller.
        if (handle < 1 || handle > highestCallerHandle) {
            Obj_Delete(handle);
            return tooManyRegions;
        }
        writeLabel(region.runs, map, handle);
        // Zones alone widen these bounds, which zonesExtent scales back up to page pixels.
        if (kind.objectClass == Select::Zone) Box_Union(map.zoneBounds, Pg_BoxAtLevel(outline.box, 1));
    }
    return 0;
}
