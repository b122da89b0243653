#pragma once

// The table of the page's objects, by handle. A selector is a handle or one of the values of Select.

#include "engine/RegionObject.h"

#include <array>
#include <initializer_list>
#include <span>

inline constexpr int highestHandle = 2510,
                     highestCallerHandle = 2500; // callers of the engine see those up to the second
inline constexpr int defaultObject = 0;          // the template of every new object

int Obj_LastHandle(); // none that lives has a higher one

// The handles of a selection, in its order. Safe against changes of the table meanwhile: Obj_At tells whether one
// lives.
std::vector<int> Obj_Handles(int selector);
std::vector<int> Obj_Handles(std::initializer_list<int> selectors); // one selection after the other

// For a class or order the next object after its cursor (-1: none left); for Select::NewHandle the lowest free handle;
// for a handle itself.
int Obj_Find(int selector);
inline constexpr int allCursors = -777;
void Obj_ResetClassCursor(int selector); // or allCursors
using ObjectCursors = std::array<int, 11>;
void Obj_SaveClassCursors(ObjectCursors&);
void Obj_RestoreClassCursors(const ObjectCursors&);

int Obj_CountOfClass(int objectClass); // Result::NoObject for a number that is no class

// Makes the object when the selector gives an empty place. Returns the handle or a result code; the entries before a
// refused one stay set, and so does an outline that is refused with Result::BadOutline.
int Obj_SetAttrs(int selector, std::span<const AttrEntry>, const Outline* = nullptr);
int Obj_SetAttr(int selector, int id, int value);

void Obj_ChangeFlags(int selector, int bits);          // below 0: clears the bits of -bits
int Obj_TestFlags(int selector, int bits);             // the handle when one of them is set, else 0
bool Obj_IsTextType(int handle);                       // text, text with caption or text zone
int Obj_Attr5Differs(int handle, int otherHandle);     // 1 for different character sets; Result::NoObject without one
int Obj_FindChainedContaining(int handle, const Box&); // below 1: none on the object's chain
void Obj_ReleaseTransient(int handle);                 // what a recognition left behind on it

// What Obj_Restore puts back, in place of all objects that there are then.
std::vector<RegionObject> Obj_Copies();
void Obj_Restore(const std::vector<RegionObject>&);

void Obj_CreateTable();
int Obj_DeleteOne(int selector);
int Obj_Delete(int selector);          // with its chain; one that holds a zone record stays
void Obj_DeleteClass(int objectClass); // Select::Any: all, those with a zone record too
void Obj_DeletePageRegions(int objectClass);

// As long as it lives, selectors find only what callers of the engine may see.
class CallerView {
public:
    CallerView();
    ~CallerView();
};
