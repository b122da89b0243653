/*
 * Makes turned copies of bitmaps. Quarter turns swap width and height and leave the pixels to the
 * routine handed in. The half turn takes the rows from the bottom up and reverses each by
 * mirroring its words in reverse order, then shifting out the unused bits.
 */
#include "imaging/scaling/BitmapTurning.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/scaling/QuarterTurn.h"

#include <vector>

namespace {

// Swaps neighbouring bits, then groups of 2, 4, 8, 16 and 32: bit 0 moves to 1, 3, 7, 15, 31 and
// at last 63.
uint64_t mirrored(uint64_t pixels) {
    const auto exchange = [&pixels](int distance, uint64_t lowerPart) {
        pixels = (pixels & lowerPart) << distance | (pixels >> distance & lowerPart);
    };
    exchange(1, 0x5555555555555555);
    exchange(2, 0x3333333333333333);
    exchange(4, 0x0F0F0F0F0F0F0F0F);
    exchange(8, 0x00FF00FF00FF00FF);
    exchange(16, 0x0000FFFF0000FFFF);
    return pixels << 32 | pixels >> 32;
}

using Turn = int(IpState&, const ImageRows& destination, const ImageRows& source, int depth);

Bitmap turned(const Bitmap& source, Turn* turn) {
    Bitmap result = Bm_Create(source.height, source.width, source.margins);
    if (result) turn(Ip_State(), imageRows(result), imageRows(source), 1);
    return result;
}

}

Bitmap Bm_RotateOrtho1(const Bitmap& source) { return turned(source, Ip_RotateOrtho1); }
Bitmap Bm_RotateOrtho2(const Bitmap& source) { return turned(source, Ip_RotateOrtho2); }

Bitmap Bm_RotateHalf(const Bitmap& source) {
    Bitmap result = Bm_Create(source.width, source.height, source.margins);
    const size_t words = wordsForPixels(source.width);
    const int unused = int(words) * pixelsPerWord - source.width; // bits of the last word, which come to lie first
    // The extra word stays 0, so that the last word has a neighbour to shift in from.
    std::vector<uint64_t> row(words), turned(words + 1);
    for (int y = 0; result && y < source.height; ++y) {
        loadRow(source.row(source.height - 1 - y), source.width, row.data());
        for (size_t i = 0; i < words; ++i) turned[i] = mirrored(row[words - 1 - i]);
        // Width 100 leaves 28 bits to shift out. With none the loop must be skipped, as a shift by
        // 64 is undefined.
        for (size_t i = 0; unused && i < words; ++i)
            turned[i] = turned[i] << unused | turned[i + 1] >> (pixelsPerWord - unused);
        storeRow(turned.data(), source.width, result.row(y));
    }
    return result;
}
