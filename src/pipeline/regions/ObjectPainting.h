#pragma once

// The outlines of the page's objects, also as pixels.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "pipeline/wholepage/PageLevels.h"

#include <cstdint>

// The rectangles of an object that is outlined by them; none for others.
const RectList& Pg_ObjectOutline(int handle);
void setOutline(int handle, RectList);
int64_t Pg_ObjectOutlineArea(int handle);
bool Pg_ObjectBoxesIntersect(int handle, int otherHandle);

// The rectangles without the parts that other objects cover.
RectList Pg_VisibleOutline(int handle);

void Pg_PaintObject(Bitmap&, int handle, const Placement& = atLevel(1));

using ObjectTest = bool(int handle);
Bitmap Pg_PaintObjectsWhere(ObjectTest*); // at the middle scale
int Pg_CountObjects(ObjectTest*);

ObjectTest Pg_IsMarkedObject;    // to be read light on dark
ObjectTest Pg_IsMarked2Zone;     // a zone where light print on dark ground is looked for
ObjectTest Pg_IsRegionOrZone;    // what text and pictures may cover, without the pictures that belong to the mask
ObjectTest Pg_IsPaintableRegion; // the same without the excluded areas that cover nothing

// Inverts the page image in the zones that are marked as light on dark, and takes their marks off.
void Pg_PaintMarkedZones();
