#pragma once

// Making objects of the regions of a mask.

#include "engine/RegionObject.h"
#include "imaging/PageImageDescriptor.h"
#include "imaging/bitmap/Bitmap.h"

#include <cstdint>

// Cells of the label map that belong to no object but may
inline constexpr int openLabel = 2501;

void Pg_WriteMaskLabel(const Bitmap& mask, PageImageDescriptor&, int label);

struct RegionKind {
    int objectClass, type = ObjectType::Plain, mark = ObjectMark::Plain;
};

enum class Places { All, Open }; // open: wherever the map holds a label

// Every region that hangs together by its sides becomes an object with an outline of corners, and its cells get the
// object's label. tooManyRegions (RegionSearch.h) when the handles do not reach, else 0.
int Pg_RegisterTracedRegions(const Bitmap& mask, PageImageDescriptor&, Places, const RegionKind&);
