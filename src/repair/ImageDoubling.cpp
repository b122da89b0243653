#include "imaging/PixelWords.h"
#include "imaging/bitmap/PixelPairs.h"
#include "repair/PageRepair.h"

#include <utility>

using hostara::BitImage;

namespace {

// The quarters of pixels at one of their corners. Where the two sides that meet there differ from the other two, an
// edge cuts the corner off, and the quarter takes their colour.
uint64_t quarters(uint64_t own, uint64_t side1, uint64_t side2, uint64_t opposite1, uint64_t opposite2) {
    const uint64_t inked = side1 & side2 & ~(opposite1 | opposite2);
    const uint64_t cleared = ~(side1 | side2) & opposite1 & opposite2;
    return (own | inked) & ~cleared;
}

// The left and the right quarters side by side.
uint64_t interleaved(uint32_t left, uint32_t right) {
    constexpr uint64_t everySecond = 0x5555555555555555;
    return (doubledPixels(left) & ~everySecond) | (doubledPixels(right) & everySecond);
}

BitImage blankImage(int width, int height, int xDpi, int yDpi) {
    const int bytesPerRow = 4 * ((width + 31) / 32);
    return {width, height, xDpi, yDpi, bytesPerRow, 1, std::vector<uint8_t>(size_t(bytesPerRow) * size_t(height))};
}

}

BitImage doubled(const BitImage& image, bool across, bool down) {
    const int columns = across ? 2 : 1, rows = down ? 2 : 1;
    BitImage large = blankImage(image.width * columns, image.height * rows, image.xDpi * columns, image.yDpi * rows);
    const size_t words = size_t(wordsForPixels(image.width));
    std::vector<uint64_t> above(words + 2), row = above, below = above; // with a blank word at either end
    std::vector<uint64_t> upper(2 * words), lower = upper;
    const auto put = [&](std::vector<uint64_t>& to, size_t i, uint64_t left, uint64_t right) {
        if (across) {
            to[2 * i] = interleaved(uint32_t(left >> 32), uint32_t(right >> 32));
            to[2 * i + 1] = interleaved(uint32_t(left), uint32_t(right));
        } else {
            to[i] = left;
        }
    };
    for (int y = -1; y < image.height; ++y) {
        std::swap(above, row);
        std::swap(row, below);
        if (y + 1 < image.height)
            loadRow(&image.rows[size_t(y + 1) * size_t(image.bytesPerRow)], image.width, &below[1]);
        else
            below.assign(words + 2, 0);
        if (y < 0) continue;
        for (size_t i = 0; i < words; ++i) {
            const uint64_t own = row[i + 1], up = above[i + 1], under = below[i + 1];
            const uint64_t left = own >> 1 | row[i] << 63, right = own << 1 | row[i + 2] >> 63;
            put(upper, i, quarters(own, left, up, right, under), quarters(own, right, up, left, under));
            if (down) put(lower, i, quarters(own, left, under, right, up), quarters(own, right, under, left, up));
        }
        uint8_t* to = &large.rows[size_t(y * rows) * size_t(large.bytesPerRow)];
        storeRow(upper.data(), large.width, to);
        if (down) storeRow(lower.data(), large.width, to + large.bytesPerRow);
    }
    return large;
}
