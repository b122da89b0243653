#include "bridge/ImageDoubling.h"

#include "imaging/scaling/Scaling.h"

using hostara::BitImage;

namespace {

// The quarters of pixels at one of their corners. Where the two sides that meet there differ from the other two, an
// edge cuts the corner off, and the quarter takes their colour.
uint8_t quarters(int own, int side1, int side2, int opposite1, int opposite2) {
    const int inked = side1 & side2 & ~(opposite1 | opposite2);
    const int cleared = ~(side1 | side2) & opposite1 & opposite2;
    return uint8_t((own | inked) & ~cleared);
}

// The left and the right quarters side by side.
void interleave(uint8_t left, uint8_t right, uint8_t* pair) {
    uint8_t spread[2][2];
    Bm_SpreadBits2(&left, spread[0], 1);
    Bm_SpreadBits2(&right, spread[1], 1);
    for (int i = 0; i < 2; ++i) pair[i] = uint8_t((spread[0][i] & 0xAA) | (spread[1][i] & 0x55));
}

BitImage blankImage(int width, int height, int xDpi, int yDpi) {
    const int bytesPerRow = 4 * ((width + 31) / 32);
    return {width, height, xDpi, yDpi, bytesPerRow, 1, std::vector<uint8_t>(size_t(bytesPerRow) * size_t(height))};
}

}

BitImage doubled(const BitImage& image, bool across, bool down) {
    const int columns = across ? 2 : 1, rows = down ? 2 : 1;
    BitImage large = blankImage(image.width * columns, image.height * rows, image.xDpi * columns, image.yDpi * rows);
    const size_t bytes = size_t(image.width + 7) / 8;
    const std::vector<uint8_t> blank(size_t(image.bytesPerRow));
    const auto rowOf = [&](int y) {
        return y < 0 || y >= image.height ? blank.data() : &image.rows[size_t(y) * size_t(image.bytesPerRow)];
    };
    for (int y = 0; y < image.height; ++y) {
        const uint8_t *above = rowOf(y - 1), *row = rowOf(y), *below = rowOf(y + 1);
        uint8_t* upper = &large.rows[size_t(y * rows) * size_t(large.bytesPerRow)];
        uint8_t* lower = upper + large.bytesPerRow;
        const auto put = [&](uint8_t* to, size_t i, uint8_t left, uint8_t right) {
            if (across)
                interleave(left, right, to + 2 * i);
            else
                to[i] = left;
        };
        for (size_t i = 0; i < bytes; ++i) {
            const int own = row[i], up = above[i], under = below[i];
            const int left = own >> 1 | (i ? row[i - 1] << 7 : 0);
            const int right = own << 1 | (i + 1 < bytes ? row[i + 1] >> 7 : 0);
            put(upper, i, quarters(own, left, up, right, under), quarters(own, right, up, left, under));
            if (down) put(lower, i, quarters(own, left, under, right, up), quarters(own, right, under, left, up));
        }
    }
    return large;
}
