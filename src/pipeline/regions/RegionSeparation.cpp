// No two regions share a part of the page, and none falls into parts that lie apart.

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/regions/RegionSearch.h"

namespace {

std::vector<int> picturesAndZones() {
    std::vector<int> regions = Obj_Handles(Select::Picture);
    for (const int zone : Obj_Handles(Select::Zone))
        if (Obj_At(zone)->type != ObjectType::Chained) regions.push_back(zone);
    return regions;
}

void splitApart(int handle) {
    // Upright rulings cut the outline of a table, which stays one region. Headlines beside one are two.
    const int reach = Obj_At(handle)->type == ObjectType::Headline ? 0 : Eng_Page().xDpi / 36;
    if (!isSplit(Rect_NewGrown(Pg_ObjectOutline(handle), reach, 0))) return;
    const std::vector<RectList> parts = Rect_SplitConnected(Pg_ObjectOutline(handle));
    const RegionObject& whole = *Obj_At(handle);
    RectList kept = parts.front();
    for (size_t i = 1; i < parts.size(); i++) {
        const int part = newRegion({whole.objectClass, whole.type, whole.mark}, {.rects = parts[i]});
        if (part < 1) kept = Rect_Concat(kept, parts[i]);
    }
    setOutline(handle, std::move(kept));
}

} // namespace

// Dirt close to a picture belongs to it.
void Pg_MergeTouchingRegions() {
    for (const int picture : Obj_Handles(Select::Picture)) {
        if (Obj_At(picture)->flags & ObjectFlag::FromCaller) continue;
        const RectList reach = Rect_NewGrown(Pg_ObjectOutline(picture), Eng_Page().xDpi / 2, Eng_Page().yDpi / 2);
        for (const int dirt : Obj_Handles(Select::Excluded)) {
            if (Obj_At(dirt)->type != ObjectType::Excluded || !Rect_ListsTouch(reach, Pg_ObjectOutline(dirt))) continue;
            Box both = Obj_At(picture)->outline.box;
            Box_Union(both, Obj_At(dirt)->outline.box);
            setOutline(picture, {both});
            Obj_Delete(dirt);
        }
    }
}

// What a picture and a text share is the text's; of two texts it goes to the later one.
void Pg_MergeOverlappingRegions() {
    const std::vector<int> regions = picturesAndZones();
    for (size_t i = 0; i < regions.size(); i++) {
        RectList rest = Pg_ObjectOutline(regions[i]);
        bool isCut = false;
        for (size_t k = i + 1; k < regions.size(); k++) {
            if (!Rect_Touches(Obj_At(regions[i])->outline.box, Obj_At(regions[k])->outline.box)) continue;
            const RectList& other = Pg_ObjectOutline(regions[k]);
            if (Rect_ListsTouch(rest, other)) isCut |= Rect_SubtractInPlace(rest, Rect_NewGrown(other, 1, 1));
        }
        if (!isCut) continue;
        if (rest.empty())
            Obj_Delete(regions[i]);
        else
            setOutline(regions[i], std::move(rest));
    }
}

void Pg_CollectRegionObjects() {
    for (const int region : picturesAndZones()) splitApart(region);
}
