#pragma once

// Run lists laid on bitmaps.
// A source pixel becomes 2^shift target pixels, or 2^-shift source pixels become one; then the origin (x0, y0), in
// target pixels, is taken off. What falls outside the target's image is left out.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/runs/RunList.h"

#include <cstdint>

struct IpRun;

// -1 for a null list, else 0.
int Pg_PaintObjectRuns(const RunList*, Bitmap& target, int x0, int y0, int columnShift, int rowShift);

// The target's ink under the runs. Where several source rows fall on one target row each of them counts.
int64_t Pg_CountObjectRunPixels(const RunList*, const Bitmap& target, int x0, int y0, int columnShift, int rowShift);

// Paints the runs of a component (ConnectedComponents.h).
void Bm_PaintRunChain(const IpRun* chain, Bitmap& target, int x0, int y0, int columnShift, int rowShift);
