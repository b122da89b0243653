/*
 * Finds where ink and blank runs begin and end in a packed row, and sets, clears or unpacks a
 * range of columns. The four scanners share firstInkFrom, which looks at up to 64 pixels at a time
 * and finds blank pixels by inverting the bits. They leave the column they found in the caller's
 * slot, so calls in turn for a run's start and its end walk along the row.
 */
#include "imaging/bitmap/BitRow.h"

#include "imaging/PixelWords.h"

#include <algorithm>
#include <bit>

namespace {

constexpr uint64_t keepInk = 0, swapInkAndBlank = ~uint64_t(0);

uint64_t pixelsFrom(const uint8_t* row, int byte, int byteCount) {
    if (byteCount - byte >= 8) return loadPixels64(row + byte);
    // With fewer than 8 bytes left, a zeroed buffer keeps the load from reading past the row's
    // last byte.
    uint8_t last[8] = {};
    std::memcpy(last, row + byte, byteCount - byte);
    return loadPixels64(last);
}

// The first ink pixel from a column on, or the width. With swapInkAndBlank it is the first blank one.
int firstInkFrom(const uint8_t* row, int column, int width, uint64_t inversion) {
    if (column >= width) return width;
    int byteCount = bytesForPixels(width);
    int byte = column / 8;
    // The mask comes after the inversion, or blank pixels before the column would turn up as
    // matches.
    uint64_t pixels = (pixelsFrom(row, byte, byteCount) ^ inversion) & ~firstPixels(column % 8);
    while (pixels == 0) {
        byte += 8;
        if (byte >= byteCount) return width;
        pixels = pixelsFrom(row, byte, byteCount) ^ inversion;
    }
    // Bits after the width can match as well: in a row of 10 ink pixels the inverted search meets
    // the padding, and the minimum makes that 10.
    return std::min(byte * 8 + std::countl_zero(pixels), width);
}

int nextPixel(const uint8_t* row, int& column, int width, uint64_t inversion) {
    column = firstInkFrom(row, column, width, inversion);
    return column < width ? column : -1;
}

template<class Change> void changeRange(uint8_t* row, int first, int last, Change change) {
    if (last < first) return;
    int firstByte = first / 8, lastByte = last / 8;
    // For columns 3 to 12 these are 0x1F in byte 0 and 0xF8 in byte 1. A range within one byte
    // needs both masks together.
    uint8_t fromFirst = 0xFF >> first % 8, throughLast = 0xFF << (7 - last % 8);
    if (firstByte == lastByte) {
        change(row[firstByte], fromFirst & throughLast);
        return;
    }
    change(row[firstByte], fromFirst);
    for (int byte = firstByte + 1; byte < lastByte; ++byte) change(row[byte], 0xFF);
    change(row[lastByte], throughLast);
}

}

int Bm_NextSetBit(const uint8_t* row, int& column, int width) { return nextPixel(row, column, width, keepInk); }

int Bm_NextClearBit(const uint8_t* row, int& column, int width) {
    return nextPixel(row, column, width, swapInkAndBlank);
}

int Bm_SetRunEnd(const uint8_t* row, int& column, int width) {
    column = firstInkFrom(row, column, width, swapInkAndBlank);
    return column - 1;
}

int Bm_ClearRunEnd(const uint8_t* row, int& column, int width) {
    column = firstInkFrom(row, column, width, keepInk);
    return column - 1;
}

void unpackPixels(const uint8_t* row, int first, int last, bool isInverted, uint8_t* bytes) {
    static_assert(std::endian::native == std::endian::little);
    constexpr uint64_t spread = 0x8040201008040201, ones = 0x0101010101010101;
    int x = first;
    // Each step also reads byte x / 8 + 1. The condition ensures that this byte holds column x +
    // 8, which is still in the range.
    for (; x + 8 <= last; x += 8, bytes += 8) {
        const uint8_t pixels = uint8_t((row[x / 8] << 8 | row[x / 8 + 1]) >> (8 - x % 8));
        // The product lays copies of the 8 pixels 9 bits apart, so bit 7 of result byte k is pixel
        // bit 7 - k. The leftmost pixel thus lands in the lowest byte, which little-endian memory
        // puts first.
        const uint64_t eight = (pixels * spread >> 7 & ones) ^ (isInverted ? ones : 0);
        std::memcpy(bytes, &eight, sizeof eight);
    }
    for (; x <= last; ++x) *bytes++ = Bm_TestBit(row, x) != isInverted;
}

void Bm_SetBitRange(uint8_t* row, int first, int last) {
    changeRange(row, first, last, [](uint8_t& byte, int mask) { byte |= mask; });
}

void Bm_ClearBitRange(uint8_t* row, int first, int last) {
    changeRange(row, first, last, [](uint8_t& byte, int mask) { byte &= ~mask; });
}
