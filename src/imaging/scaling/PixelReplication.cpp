/*
 * Turns each source row into one enlarged row by doubling its words in a buffer, then repeats that
 * row down the rest of its block. The repeats copy the destination row just above, so rows have to
 * be written from the top down.
 */
#include "imaging/scaling/PixelReplication.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/PixelPairs.h"

#include <algorithm>

namespace {

// Within one row of words, from the end, so that no word is lost before it is read.
void doubleRow(uint64_t* words, int wordCount) {
    for (int i = wordCount - 1; i >= 0; --i) {
        uint64_t pixels = words[i];
        words[2 * i + 1] = doubledPixels(uint32_t(pixels));
        words[2 * i] = doubledPixels(uint32_t(pixels >> 32));
    }
}

}

int Ip_Expand(IpState& state, const ImageRows& destination, const ImageRows& source, int factor) {
    if (factor != 2 && factor != 4 && factor != 8 && factor != 16) return IpResult::BadArgument;
    int width = std::min(source.width, (destination.width + factor - 1) / factor), wordCount = wordsForPixels(width);
    IpBuffer<uint64_t> row(state, std::max(wordCount * factor, wordsForPixels(destination.width)));
    for (int y = 0; y < destination.height; ++y) {
        uint8_t* to = destination.first + y * destination.bytesPerRow;
        if (y % factor != 0) {
            std::memcpy(to, to - destination.bytesPerRow, bytesForPixels(destination.width));
            continue;
        }
        // Clears what the doubling for the block before left behind, which would otherwise show
        // beyond the source's last column or row.
        std::fill(row.begin(), row.end(), 0);
        if (y / factor < source.height) {
            loadRow(source.first + y / factor * source.bytesPerRow, width, row.data());
            // Factor 8 takes steps 1, 2 and 4: a row of 3 words grows to 6, 12 and 24.
            for (int step = 1; step < factor; step *= 2) doubleRow(row.data(), wordCount * step);
        }
        storeRow(row.data(), destination.width, to);
    }
    return IpResult::Done;
}
