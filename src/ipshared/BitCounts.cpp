/*
 * Counts the ink bits of a rectangle row by row, in steps of 64 pixels and a last one of 32, with
 * masks for the pixels outside the range.
 */
#include "ipshared/BitCounts.h"

#include "imaging/PixelWords.h"

namespace {

// Adds neighbouring bits in parallel. Without the processor's own instruction std::popcount is a table look-up.
int setBits(uint64_t word) {
    // Each pair of bits now holds its own count: 11 becomes 3 - 1 = 2.
    word -= word >> 1 & 0x5555555555555555;
    word = (word & 0x3333333333333333) + (word >> 2 & 0x3333333333333333);
    word = (word + (word >> 4)) & 0x0F0F0F0F0F0F0F0F;
    // The product gathers the sum of all eight bytes in the top one, where 64 at most fits.
    return int(word * 0x0101010101010101 >> 56);
}

}

int inkInRange(const uint8_t* row, int firstColumn, int lastColumn) {
    if (firstColumn > lastColumn) return 0;
    const uint8_t* place = row + firstColumn / 32 * 4;
    int left = lastColumn - firstColumn / 32 * 32 + 1; // pixels from the place on
    uint64_t mask = ~uint64_t(0) >> firstColumn % 32;
    int count = 0;
    // Columns 40 to 99 start at byte 4 with 68 pixels left: 64 are loaded and 8 masked off, which
    // leaves 56, then 4 more make 60. Loading 64 only when more than 32 are left keeps the reading
    // within the 4 bytes that hold the last column.
    for (; left > 32; left -= pixelsPerWord, place += 8, mask = ~uint64_t(0))
        count += setBits(loadPixels64(place) & mask & firstPixels(left < pixelsPerWord ? left : pixelsPerWord));
    if (left > 0) count += setBits(uint64_t(loadPixels32(place)) << 32 & mask & firstPixels(left));
    return count;
}

int Ip_CountBits(IpState&, const uint8_t* rows, int x, int y, int width, int height, int depth, ptrdiff_t bytesPerRow,
                 uint32_t& count) {
    count = 0;
    for (int row = y; row < y + height; row++)
        count += inkInRange(rows + row * bytesPerRow, x * depth, (x + width) * depth - 1);
    return IpResult::Done;
}
