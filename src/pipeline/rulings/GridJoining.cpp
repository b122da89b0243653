/*
 * Makes one table zone of the rulings and zones that lie in a ruled grid, unless a picture reaches
 * into it.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"

#include <algorithm>
#include <ranges>

void joinGrids(RegionMerger& merger, const ClosedFrames& frames) {
    const int slack = Eng_Page().xDpi / 12;
    for (const Box& grid : frames.grids()) {
        const Box reach = grownBy(grid, slack);
        // Asked for again with each grid, as merging for the one before changes the regions.
        std::vector<int> parts = Obj_Handles({Select::HorizontalRuling, Select::VerticalRuling, Select::Zone});
        std::erase_if(parts, [&](int part) { return !Box_Contains(reach, outlineOf(part).box); });
        const auto isInGrid = [&](int picture) { return Rect_Intersects(outlineOf(picture).box, grid); };
        // Leaving here without parts also keeps front() below valid.
        if (parts.empty() || std::ranges::any_of(Obj_Handles(Select::Picture), isInGrid)) continue;
        const Outline whole{.corners = cornersOf(clipped(grid, wholeOf(Eng_Page())))};
        // The first part takes in the others. A lone part is not merged, but still gets its new
        // type.
        for (const int part : parts | std::views::drop(1)) merger.merge(parts.front(), part, whole);
        const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                     {.id = ObjectAttribute::Type, .value = ObjectType::TextZone}};
        // The first part may be a ruling, so it needs the class as well as the type.
        Obj_SetAttrs(parts.front(), entries);
    }
}
