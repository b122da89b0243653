#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

// Whether a rectangle, reduced by 2^shift, covers ink.
bool Bm_AnyInkInRects(const RectList&, const Bitmap&, int columnShift, int rowShift);

// Joins rectangles of a list where only blank ground lies between: all of them when they fill most of their bounds,
// else neighbours in the list of which one is smaller than the two minimum sizes. The reduced occupancy bitmap holds
// the ink of everything on the page, the rectangles included, and is brought up to date. False for fewer than two
// rectangles.
bool Bm_MergeRectsOverBlank(RectList&, int minWidth, int minHeight, Bitmap& occupancy, int columnShift, int rowShift);
