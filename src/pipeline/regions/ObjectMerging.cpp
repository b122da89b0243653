/*
 * Joins regions into one, or lets one grow, without running into its neighbours. Pg_MergeZoneList
 * checks the handles first; combine then builds the joint area in local lists, takes away what
 * other regions and closed places cover, and changes the page's objects after the last refusal is
 * past. The first handle survives with the new outline, the others are deleted. Rulings are found
 * through the shared region masks, whose list must lose the handles that are deleted here.
 */
#include "pipeline/regions/ObjectMerging.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionMasks.h"

#include <algorithm>
#include <cstdlib>

namespace {

enum Refusal { OtherClass = -1, OtherMark = -2, FallsApart = -3, HasCorners = -4, IsFixed = -5 };

using Handles = std::vector<int>;

const Box& boxOf(int handle) { return Obj_At(handle)->outline.box; }

// Zones from the caller may change unless they are of a text type; other classes from the caller
// may not.
bool isFixed(int handle) {
    const RegionObject& object = *Obj_At(handle);
    return Obj_IsTextType(handle) || (object.objectClass != Select::Zone && object.flags & ObjectFlag::FromCaller);
}

Handles othersOfClass(int objectClass, const Handles& handles) {
    Handles others = Obj_Handles(objectClass);
    std::erase_if(others, [&](int other) { return std::ranges::find(handles, other) != handles.end(); });
    return others;
}

// The rectangles less what the regions cover, and so many pixels around them
RectList fittedAgainst(RectList rects, const Handles& regions, int distance) {
    // A distance of 1 leaves a gap of one pixel beside the region; 0 lets both meet.
    for (const int region : regions)
        if (Rect_ListsTouch(rects, Pg_ObjectOutline(region)))
            rects = Rect_Subtract(rects, Rect_NewGrown(Pg_ObjectOutline(region), distance, distance));
    return rects;
}

// A ruling that reaches far out to one side belongs to something else.
bool belongsTo(const Box& ruling, const Box& merged) {
    // The ruling may widen the box by less than a fifth, or its centre must lie less than a
    // quarter of the width away. For a box from 0 to 1000, a ruling from 900 to 1300 fails both
    // (1300 wide, 600 off centre); one from -300 to 1300 passes by its centre.
    const int width = merged.right - merged.left;
    Box both = merged;
    Box_Union(both, ruling);
    const int offCentre = std::abs((ruling.left + ruling.right) / 2 - (merged.left + merged.right) / 2);
    return Rect_Intersects(ruling, merged) && ((both.right - both.left) * 5 < width * 6 || offCentre * 4 < width);
}

Handles rulingsWithin(Box& merged, const Handles& handles) {
    Handles joining;
    for (const int ruling : Pg_RegionMasks().rulingZones) {
        if (!Obj_At(ruling) || std::ranges::find(handles, ruling) != handles.end()) continue;
        if (!belongsTo(boxOf(ruling), merged)) continue;
        joining.push_back(ruling);
        // The box grows with each ruling, so the next is tested against the larger one and the
        // order of the list matters.
        Box_Union(merged, boxOf(ruling));
    }
    return joining;
}

int combine(Handles handles, int objectClass, MergeRules rules) {
    Box merged;
    for (const int handle : handles) Box_Union(merged, boxOf(handle));
    if (rules.takesRulings && objectClass == Select::Zone)
        for (const int ruling : rulingsWithin(merged, handles)) handles.push_back(ruling);
    RectList rects;
    for (const int handle : handles) rects = Rect_Concat(rects, Pg_ObjectOutline(handle));
    rects = Rect_Close(rects, Eng_Page().width, Eng_Page().height);
    Rect_ClipAll(rects, merged);
    rects = fittedAgainst(std::move(rects), othersOfClass(objectClass, handles), 1);
    rects =
        fittedAgainst(std::move(rects), Obj_Handles(objectClass == Select::Zone ? Select::Picture : Select::Zone), 0);
    rects = Rect_Subtract(rects, Pg_RegionMasks().closed);
    if (rects.empty() || (rules.staysWhole && isSplit(rects))) return FallsApart;
    Rect_SortTopLeft(rects);
    for (size_t i = 1; i < handles.size(); ++i) {
        std::erase(Pg_RegionMasks().rulingZones, handles[i]);
        Obj_Delete(handles[i]);
    }
    Pg_SetRegionOutline(handles.front(), rects);
    return handles.front();
}

} // namespace

int Pg_MergeZoneList(std::span<const int> list, MergeRules rules) {
    if (Eng_GetState(State::OutlineForm) == OutlineForm::Corners) return HasCorners;
    Handles handles;
    // Repeated and missing handles drop out: {5, 0, 5, 7} becomes {5, 7}. Fewer than two left is
    // no refusal but 0.
    for (const int handle : list)
        if (handle > 0 && Obj_At(handle) && std::ranges::find(handles, handle) == handles.end())
            handles.push_back(handle);
    if (handles.size() < 2) return 0;
    const RegionObject& first = *Obj_At(handles.front());
    // The type is kept when all agree; mixed types give a plain region.
    int type = first.type;
    for (const int handle : handles) {
        const RegionObject& object = *Obj_At(handle);
        if (isFixed(handle)) return IsFixed;
        if (object.mark != first.mark) return OtherMark;
        if (object.objectClass != first.objectClass) return OtherClass;
        if (object.type != type) type = ObjectType::Plain;
    }
    const int result = combine(handles, first.objectClass, rules);
    if (result > 0) Obj_At(result)->type = type;
    return result;
}

void Pg_SetObjectBox(int handle, const Box& box) {
    if (!Obj_At(handle) || isFixed(handle) || Eng_GetState(State::OutlineForm) == OutlineForm::Corners) return;
    // Starts from a full box around the old area and the new, so the shape of the old outline is
    // not kept.
    Box grown = boxOf(handle);
    Box_Union(grown, box);
    RectList rects{grown};
    for (const int objectClass : {Select::Picture, Select::Zone})
        rects = fittedAgainst(std::move(rects), othersOfClass(objectClass, {handle}), 1);
    // Neighbours can cut the box to pieces; the largest is kept, and if nothing is left the
    // outline stays.
    const std::vector<RectList> parts = Rect_SplitConnected(rects);
    if (!parts.empty()) rects = *std::ranges::max_element(parts, {}, Rect_TotalArea);
    if (!rects.empty()) Pg_SetRegionOutline(handle, rects);
}
