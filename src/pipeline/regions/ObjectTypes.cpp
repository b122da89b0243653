/*
 * Clears away types that serve the search for regions: before it, chained objects and those of the
 * ruling types are deleted; after it, mask zones and text zones get ordinary types.
 */
#include "engine/ObjectTable.h"
#include "pipeline/regions/RegionObjects.h"

namespace {

void dropTemporary(int handle) {
    const int type = Obj_At(handle)->type;
    if (type == ObjectType::Chained || type == ObjectType::VerticalRuling || type == ObjectType::HorizontalRuling)
        Obj_Delete(handle);
}

void makeOrdinary(int handle) {
    const RegionObject& object = *Obj_At(handle);
    // Text zones from the caller keep their type; mask zones change whoever made them.
    const bool isOurs = !(object.flags & ObjectFlag::FromCaller) && object.objectClass != Select::Internal;
    if (object.type == ObjectType::ClassMaskZone) {
        Obj_SetAttr(handle, ObjectAttribute::Type, ObjectType::Plain);
        Obj_ChangeFlags(handle, ObjectFlag::DropSpecks);
    } else if (object.type == ObjectType::TextZone && isOurs) {
        Obj_SetAttr(handle, ObjectAttribute::Type, ObjectType::Text);
    }
}

} // namespace

void Pg_NormaliseObjectTypes(TypeStep step) {
    // The list is made beforehand, so a handle that is gone by its turn is passed over.
    for (const int handle : Obj_Handles(Select::Any))
        if (Obj_At(handle)) (step == TypeStep::BeforeRegions ? dropTemporary : makeOrdinary)(handle);
}
