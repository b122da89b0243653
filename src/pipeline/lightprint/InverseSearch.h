#pragma once

// The search for light print on dark ground.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "pipeline/PassSettings.h"
#include "pipeline/wholepage/PageLevels.h"

// Areas at the middle scale, within the zones if there are any. False without any. The ink is the page at the middle
// scale; the large image lies one level above.
Bitmap Pg_FindInverseAreas(const Bitmap& large, const Bitmap& ink, const Bitmap& zones, const PassSettings&);

// A part of the page at the middle scale. The image shows the box; its ink is the ground with what is printed on it.
struct DarkGroundPart {
    Bitmap area;
    Box box;
    int leastSide = 0; // of its ink, in pixels of the page
    bool holdsPictures = false;
};

// Whether the white is print. The other image marks what isn't full of ink, at the middle scale.
bool holdsLightPrint(const DarkGroundPart&, const Bitmap& notSolid, const ReductionShifts&);
