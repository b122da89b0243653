#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// In the order of reading; none where the zone stays whole, of which this is all print, from this place of the large
// image on. Rows of tables are no texts.
std::vector<Box> textsSideBySide(const Bitmap& print, Point place, const std::vector<Box>& tables);
