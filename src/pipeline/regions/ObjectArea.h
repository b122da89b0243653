#pragma once

// The part of the page that an object covers.

#include "imaging/runs/RunList.h"

#include <memory>

// Null: the object has no area. Columns are those of the page; row r covers the page rows r * 2^rowShift and on.
struct ObjectArea {
    std::shared_ptr<const RunList> runs;
    int rowShift;
};

ObjectArea Pg_GetObjectRunSet(int object);

// Areas that are kept with their objects count from here on until an object changes.
bool Pg_ObjectRunSetsEnabled();
int Pg_GetRunSetRowShift();

struct PageImageDescriptor;
void Pg_ClearJunctions(PageImageDescriptor&); // no object owns the cells where rulings meet
// Every object gets the area that carries its label, as an outline too when the engine works with rectangles. The map
// loses its cells.
void Pg_LabelMapToRunSets(PageImageDescriptor&);

void Pg_DropRunSets();
// Gives the third object what the first two cover. False when one of them keeps no area.
bool Pg_UnionRunSets(int a, int b, int united);
