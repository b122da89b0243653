/*
 * Answers what an object covers, as rectangles, as an area or painted into a bitmap.
 * Pg_VisibleOutline takes from an object's rectangles those of the objects that cover it.
 * Pg_PaintObject draws from kept runs while those count, else from the outline, and the functions
 * that paint several objects go through it. The tests of a single handle read the object without a
 * check, so they need one that exists.
 */
#include "pipeline/regions/ObjectPainting.h"

#include "engine/ObjectTable.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/wholepage/PageImageChanges.h"

#include <algorithm>
#include <utility>

namespace {

// Equal stacking is not enough to cover, but junctions cut objects whatever their place in the
// stack.
bool covers(const RegionObject& upper, const RegionObject& object) {
    if (&upper == &object || upper.type == ObjectType::Chained) return false;
    const bool liesAbove = !upper.cutsNothing && upper.stacking > object.stacking;
    return (liesAbove || upper.type == ObjectType::Junctions) && Rect_Intersects(upper.outline.box, object.outline.box);
}

RectList properRects(int handle) {
    RectList rects = Pg_ObjectOutline(handle);
    std::erase_if(rects, isEmpty);
    return rects;
}

} // namespace

// The reference leads into the object itself; copy the list before changing or deleting the
// object.
const RectList& Pg_ObjectOutline(int handle) {
    static const RectList none;
    const RegionObject* object = Obj_At(handle);
    return object && object->outlineForm == OutlineForm::Rectangles ? object->outline.rects : none;
}

void setOutline(int handle, RectList rects) {
    const Outline outline{.rects = std::move(rects)};
    Obj_SetAttrs(handle, {}, &outline);
}

int64_t Pg_ObjectOutlineArea(int handle) {
    const RegionObject* object = Obj_At(handle);
    if (!object) return 0;
    return object->outlineForm == OutlineForm::Rectangles ? Rect_TotalArea(object->outline.rects)
                                                          : Pg_PolygonArea(object->outline);
}

bool Pg_ObjectBoxesIntersect(int handle, int otherHandle) {
    const RegionObject *object = Obj_At(handle), *other = Obj_At(otherHandle);
    return object && other && Rect_Intersects(object->outline.box, other->outline.box);
}

RectList Pg_VisibleOutline(int handle) {
    RectList visible = properRects(handle);
    // An object that is not outlined by rectangles comes out empty, too, which does not mean that
    // it is hidden.
    if (visible.empty()) return visible;
    for (int other : Obj_Handles(Select::ByStacking))
        if (covers(*Obj_At(other), *Obj_At(handle))) Rect_SubtractInPlace(visible, properRects(other));
    return visible;
}

void Pg_PaintObject(Bitmap& target, int handle, const Placement& place) {
    const RegionObject* object = Obj_At(handle);
    if (!object) return;
    // Columns of kept runs are page columns, but their rows are already scaled down, so the two
    // row shifts add up: 2 for the set and -2 for the place give 0.
    if (Pg_ObjectRunSetsEnabled() && object->runSet)
        Pg_PaintObjectRuns(object->runSet.get(), target, place.x0, place.y0, place.columnShift,
                           Pg_GetRunSetRowShift() + place.rowShift);
    else if (object->outlineForm == OutlineForm::Rectangles)
        Pg_PaintRectList(object->outline.rects, target, place);
    else
        Pg_FillOutlinePolygon(object->outline, target, place);
}

Bitmap Pg_PaintObjectsWhere(ObjectTest* isWanted) {
    // The same level as the default place of Pg_PaintObject; the two must agree.
    Bitmap painted = Pg_CreateLevelBitmap(1);
    for (int handle : Obj_Handles(Select::Any))
        if (isWanted(handle)) Pg_PaintObject(painted, handle);
    return painted;
}

int Pg_CountObjects(ObjectTest* isWanted) { return int(std::ranges::count_if(Obj_Handles(Select::Any), isWanted)); }

bool Pg_IsMarkedObject(int handle) { return Obj_At(handle)->mark == ObjectMark::Inverted; }

bool Pg_IsMarked2Zone(int handle) {
    return Obj_At(handle)->mark == ObjectMark::MayHoldInverted && Obj_At(handle)->objectClass == Select::Zone;
}

bool Pg_IsRegionOrZone(int handle) {
    const RegionObject& object = *Obj_At(handle);
    return object.objectClass == Select::Zone || object.objectClass == Select::Excluded ||
           (object.objectClass == Select::Picture && object.type != ObjectType::AddToMask);
}

bool Pg_IsPaintableRegion(int handle) {
    const RegionObject& object = *Obj_At(handle);
    return Pg_IsRegionOrZone(handle) &&
           !(object.objectClass == Select::Excluded && object.type == ObjectType::Excluded);
}

void Pg_PaintMarkedZones() {
    // All marked zones go into one mask before the image is inverted, so that pixels shared by two
    // zones are turned once and not back again.
    Bitmap marked = Pg_CreateLevelBitmap(2);
    for (const int handle : Obj_Handles(Select::Zone)) {
        if (!Pg_IsMarkedObject(handle)) continue;
        Pg_PaintObject(marked, handle, atLevel(2));
        // Without this a second call would invert the zones back.
        Obj_SetAttr(handle, ObjectAttribute::Mark, ObjectMark::Plain);
    }
    Pg_XorMaskIntoPageImage(marked, Pg_ScaleLevelX(2), Pg_ScaleLevelY(2));
}
