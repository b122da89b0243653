#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// Labels, visiting cards and the boxes of an organisation chart, row by row on the large image; none on any other page.
// Nothing else stands in their rows.
std::vector<Box> cardsOn(const Bitmap& print, int lineHeight);
