#pragma once

// Runs and ranges in one row of pixels.

#include "imaging/PixelWords.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <utility>

// The scanners start at the column in the slot and look no further than the width.
// Next...: the first ink (or blank) pixel from there on, also left in the slot; -1 and the width when there is none.
int Bm_NextSetBit(const uint8_t* row, int& column, int width);
int Bm_NextClearBit(const uint8_t* row, int& column, int width);
// ...RunEnd: the last column of the run of ink (or blank) that starts in the slot, which moves on to the column after
// it.
int Bm_SetRunEnd(const uint8_t* row, int& column, int width);
int Bm_ClearRunEnd(const uint8_t* row, int& column, int width);

inline bool Bm_TestBit(const uint8_t* row, int column) { return row[column / 8] >> (7 - column % 8) & 1; }
inline void Bm_SetBit(uint8_t* row, int column) { row[column / 8] |= uint8_t(0x80 >> column % 8); }

// A byte for each pixel from the first column to the last: 1 for ink, else 0. Inverted the other way round.
void unpackPixels(const uint8_t* row, int first, int last, bool isInverted, uint8_t* bytes);

// Both ends belong to the range; a range whose last column lies before its first is empty.
void Bm_SetBitRange(uint8_t* row, int first, int last);
void Bm_ClearBitRange(uint8_t* row, int first, int last);

// Hands every run of ink, from left to right, to use(first, last), which may change the row up to that last column.
template<class Use> void forEachRun(const uint8_t* row, int width, Use&& use) {
    int first = -1; // of the run at hand
    for (int start = 0; start < width; start += pixelsPerWord) {
        uint64_t word;
        loadRow(row + start / 8, std::min(width - start, pixelsPerWord), &word);
        for (uint64_t edges = word ^ (word >> 1 | firstPixels(first >= 0)); edges;) {
            const int place = std::countl_zero(edges);
            edges ^= firstPixels(1) >> place;
            if (first < 0)
                first = start + place;
            else
                use(std::exchange(first, -1), start + place - 1);
        }
    }
    if (first >= 0) use(first, width - 1);
}
