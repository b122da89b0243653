// The outlines of a letter, outer and inner ones.
#pragma once

#include "imaging/bitmap/ByteRaster.h"
#include "imaging/rects/Box.h"

#include <vector>

struct OutlineSet {
    std::vector<std::vector<Point>> outlines;
    int pointCount = 0;
};

// Outlines long enough to matter. None at all when there are more than a letter can have. The raster is at least two
// pixels wide and high.
OutlineSet Cls_TraceOutlines(const ByteRaster& raster);
