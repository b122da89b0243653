#pragma once

// Runs down the columns of an image, found without turning it.

#include "imaging/Bitmap.h"
#include "imaging/PixelWords.h"
#include "ipshared/LibraryState.h"

#include <bit>

// Hands every vertical run of ink (or of blank) to use(column, firstRow, lastRow) when the row after it is read. By
// then the rows of the run are not read any more and may be changed.
template<class Use> void forEachColumnRun(const IpState& state, const ImageRows& image, bool ink, Use use) {
    int wordCount = wordsForPixels(image.width);
    IpBuffer<int> firstRow(state, image.width);
    IpBuffer<uint64_t> open(state, wordCount), row(state, wordCount);
    for (int y = 0; y <= image.height; ++y) {
        if (y < image.height) loadRow(image.first + y * image.bytesPerRow, image.width, row.data());
        for (int i = 0; i < wordCount; ++i) {
            uint64_t inside = i + 1 < wordCount ? ~uint64_t(0) : lastWordMask(image.width);
            uint64_t pixels = y == image.height ? 0 : ink ? row[i] : ~row[i] & inside;
            for (uint64_t changes = pixels ^ open[i]; changes != 0;) {
                int bit = std::countl_zero(changes), column = i * pixelsPerWord + bit;
                uint64_t pixel = uint64_t(1) << (pixelsPerWord - 1 - bit);
                changes ^= pixel;
                if (pixels & pixel)
                    firstRow[column] = y;
                else
                    use(column, firstRow[column], y - 1);
            }
            open[i] = pixels;
        }
    }
}
