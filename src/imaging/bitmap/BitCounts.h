#pragma once

// Counting set bits.

#include "imaging/bitmap/Bitmap.h"

#include <cstdint>

// The compiler would call a function in place of the processor's own count, which not all have. So bits are added in
// parallel; it knows that for a count where it may use wide operations.
inline int countPixels(uint64_t pixels) {
    constexpr uint64_t pairs = 0x5555555555555555, nibbles = 0x3333333333333333, bytes = 0x0F0F0F0F0F0F0F0F;
    pixels -= pixels >> 1 & pairs;
    pixels = (pixels & nibbles) + (pixels >> 2 & nibbles);
    return int(((pixels + (pixels >> 4)) & bytes) * 0x0101010101010101 >> 56);
}

// In how many bits words differ, of those that count.
int countDifferences(const uint64_t* words, const uint64_t* others, const uint64_t* counting, int wordCount);

int countInk(const uint8_t* row, int width);
// The ink between two columns, both included. None when the last lies before the first.
int inkInRange(const uint8_t* row, int firstColumn, int lastColumn);

// The set bits of the part, which must lie in the image; depth is the bits of a pixel.
int64_t Ip_CountBits(const ImagePart&, int depth = 1);
