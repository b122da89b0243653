#pragma once

// Small images whose rows lie in an exactly sized heap block, so that the sanitizers see every step beyond them.

#include "imaging/bitmap/Bitmap.h"

#include <cstdint>
#include <random>
#include <vector>

struct TestImage {
    int width, height;
    ptrdiff_t bytesPerRow;
    std::vector<uint8_t> bytes;

    TestImage(int width, int height)
        : width(width), height(height), bytesPerRow((width + 31) / 32 * 4), bytes(bytesPerRow * height) {}

    bool at(int x, int y) const {
        return x >= 0 && y >= 0 && x < width && y < height && bytes[y * bytesPerRow + x / 8] >> (7 - x % 8) & 1;
    }
    void set(int x, int y) { bytes[y * bytesPerRow + x / 8] |= 0x80 >> x % 8; }
    ImageRows rows() { return {bytes.data(), bytesPerRow, width, height}; }
};

inline TestImage randomImage(std::mt19937& random, int width, int height, double density) {
    TestImage image(width, height);
    std::bernoulli_distribution isInk(density);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            if (isInk(random)) image.set(x, y);
    return image;
}

// Rows of text in which # is ink.
inline TestImage drawn(const std::vector<const char*>& rows) {
    TestImage image(int(std::char_traits<char>::length(rows[0])), int(rows.size()));
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            if (rows[y][x] == '#') image.set(x, y);
    return image;
}
