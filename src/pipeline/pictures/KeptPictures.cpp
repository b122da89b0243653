/*
 * Sets pictures aside while regions are made, and later cuts them out of the new objects. A parked
 * picture is an internal object with a type of its own, by which the later calls find it again.
 * Parking has to come first and cutting last, since cutting also ends the parking.
 */
#include "pipeline/pictures/KeptPictures.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlinePainting.h"

namespace {

// The only mark of a parked picture, so no other internal object may have this type.
constexpr int parkedType = 3519;

void setKind(int handle, int objectClass, int type) {
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = objectClass},
                                 {.id = ObjectAttribute::Type, .value = type}};
    Obj_SetAttrs(handle, entries);
}

bool isParked(const RegionObject& object) {
    return object.objectClass == Select::Internal && object.type == parkedType;
}

void cutOut(const RegionObject& picture) {
    for (const int handle : Obj_Handles(Select::Any)) {
        RegionObject& object = *Obj_At(handle);
        if (object.objectClass == Select::Internal || object.type == ObjectType::Chained) continue;
        if (!Rect_Intersects(object.outline.box, picture.outline.box)) continue;
        Outline rest{.rects = object.outline.rects};
        if (!Rect_SubtractInPlace(rest.rects, picture.outline.rects)) continue;
        // The runs still cover the part cut away and no longer fit the outline.
        object.runSet = nullptr;
        if (rest.rects.empty())
            Obj_Delete(handle);
        else
            Obj_SetAttrs(handle, {}, &rest);
    }
}

} // namespace

void Pg_ParkNonTextRegions() {
    const bool keepsAll = Eng_GetState(State::OutlineForm) == OutlineForm::Rectangles;
    for (const int handle : Obj_Handles(Select::Picture))
        if (keepsAll || Obj_At(handle)->flags & ObjectFlag::FromCaller) setKind(handle, Select::Internal, parkedType);
}

void labelParkedRegions(PageImageDescriptor& map) {
    for (const int handle : Obj_Handles(Select::Internal))
        if (isParked(*Obj_At(handle))) Pg_PaintOutlineLabel(Obj_At(handle)->outline, map, handle);
}

// Two rounds: a picture restored too early would no longer be internal, and the next parked one
// would cut into it.
void Pg_CutNonTextFromObjects() {
    for (const int handle : Obj_Handles(Select::Internal))
        if (isParked(*Obj_At(handle)) && !Obj_At(handle)->cutsNothing) cutOut(*Obj_At(handle));
    for (const int handle : Obj_Handles(Select::Internal))
        if (isParked(*Obj_At(handle))) setKind(handle, Select::Picture, ObjectType::Plain);
}
