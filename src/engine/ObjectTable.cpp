#include "engine/ObjectTable.h"

#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ObjectAttributes.h"
#include "engine/PageNotices.h"
#include "engine/StartupOptions.h"
#include "imaging/rects/Box.h"

#include <algorithm>
#include <iterator>
#include <tuple>

namespace {

constexpr int lastClass = Select::Internal + 2; // two more classes without a name
constexpr int classCount = lastClass - Select::Any + 1;

struct ObjectTable {
    std::array<std::unique_ptr<RegionObject>, highestHandle + 1> objects; // place 0 stays empty
    RegionObject defaults{};
    ObjectCursors cursors{};
    int lastHandle = 0; // no object has a higher one
    bool inCallerView = false;

    // Derived from the objects on demand
    bool isIndexed = false;
    std::array<int, classCount> counts{};
    std::vector<int> byHandle, zonesInOrder, byStacking;
};

ObjectTable table;

bool isClass(int selector) { return selector >= Select::Any && selector <= lastClass; }
bool hasCursor(int selector) {
    return isClass(selector) || selector == Select::ZonesInOrder || selector == Select::ByStacking;
}
int& cursorOf(int selector) { return table.cursors[selector - Select::Any]; }

int highestVisible() { return table.inCallerView ? highestCallerHandle : highestHandle; }

bool isHidden(int handle) {
    const RegionObject* object = Obj_At(handle);
    return table.inCallerView && object && object->objectClass == Select::Internal;
}

bool isOfClass(const RegionObject& object, int selector) {
    return selector == Select::Any || object.objectClass == selector;
}

std::vector<int> sortedBy(std::vector<int> handles, int RegionObject::*key) {
    std::sort(handles.begin(), handles.end(),
              [key](int a, int b) { return std::tuple(Obj_At(a)->*key, a) < std::tuple(Obj_At(b)->*key, b); });
    return handles;
}

void indexObjects() {
    if (table.isIndexed) return;
    table.counts = {};
    table.zonesInOrder.clear();
    table.byHandle.clear();
    for (int handle = 1; handle <= table.lastHandle; handle++) {
        const RegionObject* object = Obj_At(handle);
        if (!object) continue;
        table.counts[0]++;
        if (object->objectClass != Select::Any) table.counts[object->objectClass - Select::Any]++;
        table.byHandle.push_back(handle);
        if (object->objectClass == Select::Zone) table.zonesInOrder.push_back(handle);
    }
    table.zonesInOrder = sortedBy(std::move(table.zonesInOrder), &RegionObject::order);
    table.byStacking = sortedBy(table.byHandle, &RegionObject::stacking);
    table.isIndexed = true;
}

void objectsChanged() {
    table.isIndexed = false;
    table.cursors = {};
}

int lowestFreeHandle() {
    for (int handle = 1; handle <= highestVisible(); handle++)
        if (!table.objects[handle]) return handle;
    return -1;
}

int nextInOrder(const std::vector<int>& handles, int& cursor) {
    while (cursor < int(handles.size())) {
        const int handle = handles[cursor++];
        if (!isHidden(handle)) return handle;
    }
    return -1;
}

int nextOfClass(int selector, int& cursor) {
    for (int handle = cursor + 1; handle <= std::min(table.lastHandle, highestVisible()); handle++) {
        const RegionObject* object = Obj_At(handle);
        if (object && isOfClass(*object, selector) && !isHidden(handle)) return cursor = handle;
    }
    return -1;
}

RegionObject* objectOf(int selector) {
    const int handle = Obj_Find(selector);
    return handle < 0 ? nullptr : Obj_At(handle);
}

int setAttribute(RegionObject& object, const AttrEntry& entry) {
    if (entry.id == ObjectAttribute::Class && !isClass(entry.value)) return Result::NoObject;
    return Att_Set(entry, attributeSlot(object, entry.id), Engine::RegionWork | Engine::Recognising);
}

RegionObject* newObject(int handle) {
    auto object = std::make_unique<RegionObject>(table.defaults);
    object->handle = object->order = object->stacking = handle;
    object->outline = {};
    table.objects[handle] = std::move(object);
    table.lastHandle = std::max(table.lastHandle, handle);
    return Obj_At(handle);
}

void releaseTransient(RegionObject& object) {
    object.flags &= ~(ObjectFlag::WordTaken | ObjectFlag::Finished);
    object.firstLine = nullptr;
}

void deleteChainOf(RegionObject& head) {
    while (head.chainNext > 0 && head.chainNext != head.handle) {
        const RegionObject* next = Obj_At(head.chainNext);
        if (!next) break;
        const int handle = next->handle;
        head.chainNext = next->chainNext;
        Obj_DeleteOne(handle);
    }
}

} // namespace

CallerView::CallerView() { table.inCallerView = true; }
CallerView::~CallerView() { table.inCallerView = false; }

RegionObject* Obj_At(int handle) {
    if (handle == defaultObject) return &table.defaults;
    return handle > 0 && handle <= highestHandle ? table.objects[handle].get() : nullptr;
}

int Obj_LastHandle() { return table.lastHandle; }

std::vector<int> Obj_Handles(int selector) {
    indexObjects();
    if (selector == Select::ByStacking) return table.byStacking;
    if (selector == Select::ZonesInOrder) return table.zonesInOrder;
    std::vector<int> handles;
    for (const int handle : table.byHandle)
        if (isOfClass(*Obj_At(handle), selector)) handles.push_back(handle);
    return handles;
}

std::vector<int> Obj_Handles(std::initializer_list<int> selectors) {
    std::vector<int> all;
    for (const int selector : selectors) std::ranges::copy(Obj_Handles(selector), std::back_inserter(all));
    return all;
}

int Obj_Find(int selector) {
    if (selector == Select::NewHandle) return lowestFreeHandle();
    if (isClass(selector)) return nextOfClass(selector, cursorOf(selector));
    if (hasCursor(selector)) {
        indexObjects();
        return nextInOrder(selector == Select::ZonesInOrder ? table.zonesInOrder : table.byStacking,
                           cursorOf(selector));
    }
    return selector >= 0 && selector <= highestVisible() && !isHidden(selector) ? selector : -1;
}

void Obj_ResetClassCursor(int selector) {
    if (selector == allCursors)
        table.cursors = {};
    else if (hasCursor(selector))
        cursorOf(selector) = 0;
}

void Obj_SaveClassCursors(ObjectCursors& cursors) { cursors = table.cursors; }
void Obj_RestoreClassCursors(const ObjectCursors& cursors) { table.cursors = cursors; }

int Obj_CountOfClass(int objectClass) {
    if (!isClass(objectClass)) return Result::NoObject;
    indexObjects();
    return table.counts[objectClass - Select::Any];
}

int Obj_SetAttrs(int selector, std::span<const AttrEntry> entries, const Outline* outline) {
    const int handle = Obj_Find(selector);
    if (handle < 0) return Result::NoObject;
    RegionObject* object = Obj_At(handle);
    bool isOtherKind = !object, isOtherOrder = !object;
    if (!object) object = newObject(handle);
    if (outline) {
        if (outline != &object->outline) object->outline = *outline;
        fitBox(object->outline);
    }
    int result = Result::Ok;
    for (const AttrEntry& entry : entries) {
        result = setAttribute(*object, entry);
        if (result != Result::Ok) break;
        isOtherKind |= entry.id == ObjectAttribute::Class;
        isOtherOrder |= entry.id == ObjectAttribute::Stacking || entry.id == ObjectAttribute::Order ||
                        entry.id == ObjectAttribute::ChainHead;
    }
    if (isOtherKind) releaseTransient(*object);
    if (isOtherKind || isOtherOrder) objectsChanged();
    if (outline && object->type != ObjectType::Chained) Eng_PageNotices().objectsChanged();
    if (result != Result::Ok) return result;
    return !outline || isValidOutline(*object) ? handle : int(Result::BadOutline);
}

int Obj_SetAttr(int selector, int id, int value) {
    const AttrEntry entry{.id = id, .value = value};
    return Obj_SetAttrs(selector, {&entry, 1});
}

void Obj_ChangeFlags(int selector, int bits) {
    RegionObject* object = objectOf(selector);
    if (!object) return;
    if (bits >= 0)
        object->flags |= bits;
    else
        object->flags &= ~-bits;
}

int Obj_TestFlags(int selector, int bits) {
    const int handle = Obj_Find(selector);
    if (handle < 1) return handle;
    const RegionObject* object = Obj_At(handle);
    return object && (object->flags & bits) ? handle : 0;
}

bool Obj_IsTextType(int handle) {
    const RegionObject* object = Obj_At(handle);
    if (!object) return false;
    return object->type == ObjectType::Text || object->type == ObjectType::TextCaption ||
           object->type == ObjectType::TextZone;
}

int Obj_Attr5Differs(int handle, int otherHandle) {
    const RegionObject *object = Obj_At(handle), *other = Obj_At(otherHandle);
    if (!object || !other) return Result::NoObject;
    return object->charSetSpec != other->charSetSpec;
}

int Obj_FindChainedContaining(int handle, const Box& box) {
    const RegionObject* object = Obj_At(handle);
    for (int steps = 0; object && steps < highestHandle; steps++) {
        const int next = object->chainNext;
        object = next > 0 ? Obj_At(next) : nullptr;
        if (!object) return std::min(next, 0);
        const Box& outer = object->outline.box;
        if (outer.left <= box.left && outer.top <= box.top && outer.right >= box.right && outer.bottom >= box.bottom)
            return next;
    }
    return 0;
}

void Obj_ReleaseTransient(int handle) {
    if (RegionObject* object = Obj_At(handle)) releaseTransient(*object);
}

std::vector<RegionObject> Obj_Copies() {
    std::vector<RegionObject> copies;
    for (const int handle : Obj_Handles(Select::Any)) copies.push_back(*Obj_At(handle));
    return copies;
}

void Obj_Restore(const std::vector<RegionObject>& copies) {
    for (auto& object : table.objects) object.reset();
    for (const RegionObject& copy : copies) {
        table.objects[copy.handle] = std::make_unique<RegionObject>(copy);
        table.lastHandle = std::max(table.lastHandle, copy.handle);
    }
    objectsChanged();
    Eng_PageNotices().objectsChanged();
}

void Obj_CreateTable() {
    std::destroy_at(&table); // in its place: it is large
    std::construct_at(&table);
    table.defaults.outlineForm = Eng_GetStartupOption(StartupOption::OutlineForm);
}

int Obj_DeleteOne(int selector) {
    const int handle = Obj_Find(selector);
    if (handle < 1 || !Obj_At(handle)) return Result::NoObject;
    Eng_PageNotices().objectsChanged();
    table.objects[handle].reset();
    table.isIndexed = false;
    return handle;
}

int Obj_Delete(int selector) {
    const int handle = Obj_Find(selector);
    RegionObject* object = handle < 1 ? nullptr : Obj_At(handle);
    if (!object) return Result::NoObject;
    if (object->type == ObjectType::Chained && object->zone) return handle;
    if (object->chainHead < 1) deleteChainOf(*object);
    Obj_DeleteOne(handle);
    objectsChanged();
    return handle;
}

void Obj_DeleteClass(int objectClass) {
    if (objectClass == allCursors) objectClass = Select::Any;
    if (!isClass(objectClass)) return;
    for (int handle = 1; handle <= table.lastHandle; handle++) // takes no memory: pages end with it
        if (Obj_At(handle) && isOfClass(*Obj_At(handle), objectClass)) Obj_DeleteOne(handle);
    while (table.lastHandle > 0 && !table.objects[table.lastHandle]) table.lastHandle--;
    objectsChanged();
}

void Obj_DeletePageRegions(int objectClass) {
    for (int handle : Obj_Handles(objectClass))
        if (Obj_At(handle) && (Obj_At(handle)->flags & ObjectFlag::WholePage)) Obj_Delete(handle);
}
