#pragma once

// Whether the white on a dark ground is print.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "pipeline/wholepage/PageLevels.h"

// A part of the page at the middle scale. The image shows the box; its ink is the ground with what is printed on it.
struct DarkGroundPart {
    Bitmap area;
    Box box;
};

// The other image marks what isn't full of ink, at the middle scale.
bool holdsLightPrint(const DarkGroundPart&, const Bitmap& notSolid, const ReductionShifts&);
