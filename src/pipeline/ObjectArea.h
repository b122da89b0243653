#pragma once

// The part of the page that an object covers.

#include "imaging/RunList.h"

#include <memory>

// Null: the object has no area. Columns are those of the page; row r covers the page rows r * 2^rowShift and on.
struct ObjectArea {
    std::shared_ptr<const RunList> runs;
    int rowShift;
};

ObjectArea Pg_GetObjectRunSet(int object);
