#pragma once

// Places of the page that are full of ink and wide enough to hold a line of light print.

#include "imaging/bitmap/RasterOperations.h"
#include "pipeline/PassSettings.h"

// A pixel is ink when all that it stands for is nearly full of it.
Bitmap solidInkLarge(const Bitmap& page, const ReductionShifts&);
Bitmap solidInkMiddle(const Bitmap& page, const ReductionShifts&);

// At the middle scale, false without any. The ink is the page at that scale. The zones limit the places, if there are
// any.
Bitmap findDarkBlocks(const Bitmap& large, const Bitmap& ink, const Bitmap& zones, const ReductionShifts&);

// White that runs on across, or down, from the large to the middle scale. Its length is given in steps of four pixels.
// Beside ink a pixel of the middle scale is white in part: with Or it belongs to the corridor, with And to the ink.
Bitmap whiteCorridorsH(const Bitmap& large, int length, RasterCode halving);
Bitmap whiteCorridorsV(const Bitmap& large, int length, RasterCode halving);
