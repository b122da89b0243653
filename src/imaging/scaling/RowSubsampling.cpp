/*
 * Narrows each row by halving it repeatedly in a buffer, where a pair of pixels becomes ink if
 * either is. Rows beyond the shorter of the two heights are not touched.
 */
#include "imaging/scaling/RowSubsampling.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/PixelPairs.h"

#include <algorithm>

namespace {

void joinPairs(uint64_t* words, int wordCount) {
    auto joined = [](uint64_t pixels) { return uint64_t(rightPixels(pixels | pixels >> 1)); };
    // Working forwards in place is possible because word i is written after words 2i and 2i + 1
    // are read. An odd last word is joined with blank.
    for (int i = 0; i < (wordCount + 1) / 2; ++i)
        words[i] = joined(words[2 * i]) << 32 | (2 * i + 1 < wordCount ? joined(words[2 * i + 1]) : 0);
}

}

int Ip_Subsample2(IpState& state, const ImageRows& destination, const ImageRows& source, int factor) {
    if (factor != 2 && factor != 4 && factor != 8 && factor != 16 && factor != 32) return IpResult::Done;
    int width = std::min(source.width, destination.width * factor), wordCount = wordsForPixels(width);
    IpBuffer<uint64_t> row(state, std::max(wordCount, wordsForPixels(destination.width)));
    for (int y = 0; y < std::min(source.height, destination.height); ++y) {
        std::fill(row.begin(), row.end(), 0);
        loadRow(source.first + y * source.bytesPerRow, width, row.data());
        int left = wordCount;
        for (int step = 1; step < factor; step *= 2, left = (left + 1) / 2) joinPairs(row.data(), left);
        // Halving leaves old words behind the result, which a wider destination would otherwise
        // show.
        std::fill(row.begin() + left, row.end(), 0);
        storeRow(row.data(), destination.width, destination.first + y * destination.bytesPerRow);
    }
    return IpResult::Done;
}
