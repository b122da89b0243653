#pragma once

// Runs and ranges in one row of pixels.

#include <cstdint>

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

// Hands every run of ink, from left to right, to use(first, last).
template<class Use> void forEachRun(const uint8_t* row, int width, Use&& use) {
    int column = 0;
    while (Bm_NextSetBit(row, column, width) >= 0) {
        int first = column;
        use(first, Bm_SetRunEnd(row, column, width));
    }
}
