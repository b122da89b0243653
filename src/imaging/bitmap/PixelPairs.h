#pragma once

// From pairs of pixels to single ones and back, 32 at a time.

#include <cstdint>

inline constexpr uint64_t rightOfPair = 0x5555555555555555;

// The right pixels of all pairs, moved together.
inline uint32_t rightPixels(uint64_t pairs) {
    uint64_t x = pairs & rightOfPair;
    x = (x | x >> 1) & 0x3333333333333333;
    x = (x | x >> 2) & 0x0F0F0F0F0F0F0F0F;
    x = (x | x >> 4) & 0x00FF00FF00FF00FF;
    x = (x | x >> 8) & 0x0000FFFF0000FFFF;
    return uint32_t(x | x >> 16);
}

// Every pixel twice.
inline uint64_t doubledPixels(uint32_t pixels) {
    uint64_t x = pixels;
    x = (x | x << 16) & 0x0000FFFF0000FFFF;
    x = (x | x << 8) & 0x00FF00FF00FF00FF;
    x = (x | x << 4) & 0x0F0F0F0F0F0F0F0F;
    x = (x | x << 2) & 0x3333333333333333;
    x = (x | x << 1) & rightOfPair;
    return x | x << 1;
}
