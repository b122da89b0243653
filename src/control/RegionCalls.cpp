#include "control/EngineApi.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/StartupOptions.h"

#include <algorithm>

namespace {

bool isForCallers(const AttrEntry& entry) {
    constexpr int rawRows = 2;
    return !(entry.id == ObjectAttribute::Type && entry.value >= ObjectType::TextZone) &&
           !(entry.id == ObjectAttribute::ImageCoding && entry.value == rawRows);
}

bool changesLayout(const AttrEntry& entry) {
    return entry.id == ObjectAttribute::Class || entry.id == ObjectAttribute::Type ||
           entry.id == ObjectAttribute::Order;
}

bool asksForReducedImage(const AttrEntry& entry) { return entry.id == ObjectAttribute::ImageDepth && entry.value != 1; }

// A reduced grey image of the region has 4 bits for each pixel and half, a quarter or an eighth of the resolution.
bool isReducedImageSound(const RegionObject& object) {
    constexpr int greyBits = 4, fullScale = 100, greyCoding = 8;
    if (object.imageDepth != greyBits || object.imageScale != fullScale || object.imageCoding != greyCoding)
        return false;
    constexpr int factors[] = {2, 4, 8};
    return std::any_of(std::begin(factors), std::end(factors), [&](int factor) {
        return object.imageXDpi * factor == Eng_Page().xDpi && object.imageYDpi * factor == Eng_Page().yDpi;
    });
}

int createRegion(int selector, std::span<const AttrEntry> entries, const Outline* outline) {
    if (!std::all_of(entries.begin(), entries.end(), isForCallers)) return Result::BadArgument;
    if (outline || std::any_of(entries.begin(), entries.end(), changesLayout)) Eng_ClearFlags(Engine::LayoutValid);
    const CallerView view;
    const int handle = Obj_SetAttrs(selector, entries, outline);
    if (handle <= 0) return handle;
    RegionObject& object = *Obj_At(handle);
    object.flags |= ObjectFlag::FromCaller;
    const bool hasReducedImage = std::any_of(entries.begin(), entries.end(), asksForReducedImage);
    return !hasReducedImage || isReducedImageSound(object) ? handle : int(Result::NoObject);
}

int deleteRegions(int selector) {
    Eng_ClearFlags(Engine::LayoutValid);
    const CallerView view;
    if (selector == 0) return Result::NoObject;
    if (selector == allRegions) {
        Obj_ResetClassCursor(allCursors);
        for (int handle; (handle = Obj_Find(Select::Any)) > 0;) Obj_DeleteOne(handle);
        Obj_ResetClassCursor(allCursors);
        return Result::Ok;
    }
    const int handle = Obj_Find(selector);
    const RegionObject* object = handle > 0 ? Obj_At(handle) : nullptr;
    if (object && object->type == ObjectType::Chained) return Result::ObjectStays;
    return Obj_Delete(handle);
}

Outline pageOutline(int form) {
    const Box area = wholeOf(Eng_Page());
    Outline outline;
    if (form == OutlineForm::Rectangles)
        outline.rects = {area};
    else
        outline.corners = cornersOf(area);
    return outline;
}

} // namespace

int D_CreateRegion(int selector, std::span<const AttrEntry> entries, const Outline* outline) {
    return guardedCall(Api::CreateRegion, [&] { return createRegion(selector, entries, outline); });
}

int D_DeleteRegions(int selector) {
    return guardedCall(Api::DeleteRegions, [&] { return deleteRegions(selector); });
}

int D_CreatePageRegion(int objectClass) {
    return guardedCall(Api::CreatePageRegion, [&] {
        const int form = Eng_GetStartupOption(StartupOption::OutlineForm);
        const Outline outline = pageOutline(form);
        constexpr int belowAllOthers = -1;
        const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = objectClass},
                                     {.id = ObjectAttribute::Stacking, .value = belowAllOthers},
                                     {.id = ObjectAttribute::OutlineForm, .value = form}};
        const int handle = Obj_SetAttrs(Select::NewHandle, entries, &outline);
        if (handle > 0) Obj_ChangeFlags(handle, ObjectFlag::WholePage);
        return handle;
    });
}
