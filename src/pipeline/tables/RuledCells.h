#pragma once

// The cells between the rulings of tables and forms.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// Row by row. Empty unless the lines part the box into boxes side by side that are mostly lower than columns of text.
// All at the middle scale.
std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table);
