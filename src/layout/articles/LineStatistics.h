#pragma once

// Measures the lines of ink in a region.

#include "layout/regions/TextRegion.h"

// Sets lines and line count, and draws the box tight around the text. False when nothing new was measured: once is
// enough, unless forced.
bool updateRegionWithTextSeg(LATextRgn&, bool force);
