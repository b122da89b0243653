#pragma once

// Some neighbouring rows of an image as words with blank words around them, so that they can be combined with each
// other shifted sideways, without a thought for edges.

#include "imaging/LibraryState.h"
#include "imaging/PixelWords.h"

#include <algorithm>

class ShiftedRowWindow {
public:
    // Rows are kept for as long as no row further on than rowCount replaces them. Shifts may reach up to widestShift.
    ShiftedRowWindow(const IpState& state, int width, int rowCount, int widestShift)
        : width(width), rowCount(rowCount), blankWords(wordsForPixels(widestShift) + 1),
          rowLength(wordsForPixels(width) + 2 * blankWords), words(state, size_t(rowLength) * rowCount) {}

    void load(const uint8_t* pixels, int y) { loadRow(pixels, width, row(y)); }
    void clear(int y) { std::fill_n(row(y) - blankWords, rowLength, 0); }
    uint64_t* row(int y) {
        return words.data() + size_t((y % rowCount + rowCount) % rowCount) * rowLength + blankWords;
    }

private:
    int width, rowCount, blankWords, rowLength;
    IpBuffer<uint64_t> words;
};

enum class Join { And, Or, AndNot, Replace };

// Joins each of the words with the source's pixels from as many words and shift pixels on. Words and source are
// different.
void joinShifted(uint64_t* words, const uint64_t* source, int wordCount, int shift, Join how);
