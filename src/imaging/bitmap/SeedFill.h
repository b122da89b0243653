#pragma once

// The parts of a mask that a seed touches, and the holes of an image.

#include "imaging/bitmap/Bitmap.h"

namespace FillMode {
enum { Connected4 = 3, Connected8 = 4, VerticalRuns = 5, HorizontalRuns = 6 };
}

// Moves every component (or run) of the mask that holds a seed pixel into the destination. Components replace what the
// destination held, runs are added to it. The fill is always complete; the pass count is only checked.
// -3 when the three differ in size, -1 for another mode or less than one pass.
int Bm_SeedFill(const Bitmap& seed, Bitmap& mask, Bitmap& destination, int mode, int passes = 1);

// The source with its holes filled: blank areas that do not reach the border become ink. The mode (3 or 4) is how the
// ink hangs together; the blank hangs together the other way.
int Bm_SeedFillFrom(const Bitmap& source, Bitmap& destination, int mode);

void Bm_SetBorderPixels(Bitmap& bitmap); // the outermost pixels of the image proper
