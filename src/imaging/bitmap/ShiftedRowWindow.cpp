/*
 * Combines a row of 64-bit words with a second row moved sideways by any number of pixels, using
 * the bitwise operation that the caller picks.
 */
#include "imaging/bitmap/ShiftedRowWindow.h"

namespace {

template<class Combine>
void joinWords(uint64_t* __restrict words, const uint64_t* __restrict source, int wordCount, int shift,
               Combine combine) {
    source += shift >> 6; // whole words, downward for shifts to the other side
    int bits = shift & (pixelsPerWord - 1);
    // Shifting a 64-bit word right by 64 is undefined, so shifts by whole words get their own
    // loop.
    if (bits == 0) {
        for (int i = 0; i < wordCount; ++i) words[i] = combine(words[i], source[i]);
        return;
    }
    // Shift 70 skips one word and leaves 6 bits: each result gets the low 58 bits of source[i] and
    // the top 6 of source[i + 1], so one more source word is read.
    for (int i = 0; i < wordCount; ++i)
        words[i] = combine(words[i], source[i] << bits | source[i + 1] >> (pixelsPerWord - bits));
}

}

void joinShifted(uint64_t* words, const uint64_t* source, int wordCount, int shift, Join how) {
    const auto join = [&](auto combine) { joinWords(words, source, wordCount, shift, combine); };
    switch (how) {
    case Join::And: return join([](uint64_t a, uint64_t b) { return a & b; });
    case Join::Or: return join([](uint64_t a, uint64_t b) { return a | b; });
    case Join::AndNot: return join([](uint64_t a, uint64_t b) { return a & ~b; });
    case Join::Replace: return join([](uint64_t, uint64_t b) { return b; });
    }
}
