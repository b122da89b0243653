#pragma once

// The cells between the rulings of tables and forms. All boxes and masks are at the middle scale, unless said.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct RulingMasks;

// The masks run on over gaps, also those between two frames beside each other.
Bitmap inkOfRulings(const Bitmap& masks);

// Row by row. Empty unless the lines part the box into boxes side by side that are mostly lower than columns of text.
std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table);

// The same for a region of the page. Empty, too, where they are all in one row.
std::vector<Box> boxesOf(const RulingMasks&, const Box& tableOnPage);
