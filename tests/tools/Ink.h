#pragma once

#include "host/HostPage.h"

// Beyond the image there is none.
inline bool isInk(const hostara::BitImage& image, int x, int y) {
    return x >= 0 && y >= 0 && x < image.width && y < image.height &&
           image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(x / 8)] >> (7 - x % 8) & 1;
}

inline void setInk(hostara::BitImage& image, int x, int y) {
    image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
}

inline void clearInk(hostara::BitImage& image, int x, int y) {
    image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(x / 8)] &= uint8_t(~(0x80 >> x % 8));
}

// How many pixels are ink in a square of so many, as one pixel of a coarser scan has them
inline int inkOfSquare(const hostara::BitImage& fine, int side, int x, int y) {
    int ink = 0;
    for (int row = y * side; row < (y + 1) * side; ++row)
        for (int column = x * side; column < (x + 1) * side; ++column) ink += isInk(fine, column, row);
    return ink;
}
