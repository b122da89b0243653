#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// In the order of reading, on the large image; none where the zone, of which this is all print, stays whole. Rows of
// tables are no texts.
std::vector<Box> textsSideBySide(const Bitmap& print, const std::vector<Box>& tables);
