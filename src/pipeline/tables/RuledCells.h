#pragma once

// The cells between the rulings of tables and forms.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// Row by row. Empty unless the lines part the box into several rows of boxes, none of them as high as a column of text.
// All at the middle scale.
std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table);
