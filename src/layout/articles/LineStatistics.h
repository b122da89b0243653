#pragma once

// Measures the lines of ink in a region.

#include "layout/LA.h"

// Sets lines and line count, and draws the box tight around the text, once. False when nothing new was measured.
bool updateRegionWithTextSeg(LA&, LATextRgn&);

float linePitch(const LATextRgn&); // from line to line; of regions without lines the height by their number
