#pragma once

// Measures the lines of ink in a region.

#include "layout/LA.h"

// Sets lines and line count, and draws the box tight around the text. False when nothing new was measured: once is
// enough, unless forced.
bool updateRegionWithTextSeg(LA&, LATextRgn&, bool force = false);

float linePitch(const LATextRgn&); // from line to line; of regions without lines the height by their number
