#pragma once

// A structuring element.

#include <cstdint>
#include <vector>

// A cell is 0 for any pixel, 1 for ink, 2 for blank.
struct Strel {
    int width, height, originX, originY;
    bool isRectangle;
    std::vector<uint8_t> cells;
};
