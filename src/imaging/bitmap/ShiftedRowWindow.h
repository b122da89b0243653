#pragma once

// Some neighbouring rows of an image as words with blank words around them, so that they can be combined with each
// other shifted sideways, without a thought for edges.

#include "imaging/LibraryState.h"
#include "imaging/PixelWords.h"

#include <algorithm>
#include <bit>

class ShiftedRowWindow {
public:
    // Rows are kept for as long as no row further on than keptRows replaces them. Shifts may reach up to widestShift.
    ShiftedRowWindow(const IpState& state, int width, int keptRows, int widestShift)
        : width(width), rowCount(int(std::bit_ceil(unsigned(keptRows)))), blankWords(wordsForPixels(widestShift) + 1),
          rowLength(wordsForPixels(width) + 2 * blankWords), words(state, size_t(rowLength) * rowCount) {}

    void load(const uint8_t* pixels, int y) { loadRow(pixels, width, row(y)); }
    void clear(int y) { std::fill_n(row(y) - blankWords, rowLength, 0); }
    uint64_t* row(int y) { return words.data() + size_t(y & (rowCount - 1)) * rowLength + blankWords; }

private:
    int width, rowCount, blankWords, rowLength;
    IpBuffer<uint64_t> words;
};

enum class Join { And, Or, AndNot, Replace };

// Hands the way in which words are joined to use.
template<class Use> void withCombine(Join how, Use use) {
    switch (how) {
    case Join::And: return use([](uint64_t a, uint64_t b) { return a & b; });
    case Join::Or: return use([](uint64_t a, uint64_t b) { return a | b; });
    case Join::AndNot: return use([](uint64_t a, uint64_t b) { return a & ~b; });
    case Join::Replace: return use([](uint64_t, uint64_t b) { return b; });
    }
}

template<class Combine>
void joinWords(uint64_t* __restrict words, const uint64_t* __restrict source, int wordCount, int shift,
               Combine combine) {
    source += shift >> 6; // whole words, downward for shifts to the other side
    int bits = shift & (pixelsPerWord - 1);
    if (bits == 0) {
        for (int i = 0; i < wordCount; ++i) words[i] = combine(words[i], source[i]);
        return;
    }
    for (int i = 0; i < wordCount; ++i)
        words[i] = combine(words[i], source[i] << bits | source[i + 1] >> (pixelsPerWord - bits));
}

// Joins each of the words with the source's pixels from as many words and shift pixels on. Words and source are
// different.
inline void joinShifted(uint64_t* words, const uint64_t* source, int wordCount, int shift, Join how) {
    withCombine(how, [&](auto combine) { joinWords(words, source, wordCount, shift, combine); });
}

// Joins the words with their own pixels from 1 to 63 pixels on. One more word is read.
inline void joinWithNext(uint64_t* words, int wordCount, int shift, Join how) {
    withCombine(how, [&](auto combine) {
        for (int i = 0; i < wordCount; ++i)
            words[i] = combine(words[i], words[i] << shift | words[i + 1] >> (pixelsPerWord - shift));
    });
}
