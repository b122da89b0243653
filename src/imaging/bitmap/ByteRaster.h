#pragma once

// A small image with one byte for each pixel: blank, or the label of the piece that it belongs to.

#include <cstddef>
#include <cstdint>
#include <vector>

// 0 is blank, all else a label.
struct ByteRaster {
    int width, height;
    std::vector<uint8_t> pixels;

    uint8_t* row(int y) { return pixels.data() + size_t(y) * size_t(width); }
    const uint8_t* row(int y) const { return pixels.data() + size_t(y) * size_t(width); }
};
