#pragma once

// How wide the white between letters and between lines is on a page, from the lengths of its runs.

#include "imaging/bitmap/Bitmap.h"

#include <cstdint>
#include <span>
#include <vector>

struct PrintSpacing {
    int letterGap; // the commonest white between strokes, 2 to 15 pixels
    int lineGap;   // the most marked white between lines, 2 to 18 pixels
    int tallest;   // what 92 of 100 upright strokes on the large image do not exceed, in hundredths of a pixel
};

PrintSpacing measuredSpacing(const Bitmap& white, const Bitmap& large);

// How far each value stands above the lowest one around it. A way down may climb again by a quarter at most.
std::vector<int> Bm_LocalPeakHeights(std::span<const int> values);
