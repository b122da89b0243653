#pragma once

// Erosion and dilation of a single row by a line: every pixel is joined with its neighbours.

#include "ipshared/ShiftedRowWindow.h"

#include <algorithm>

struct LineReach {
    int left, right; // neighbours on either side
};

constexpr LineReach mirrored(LineReach reach) { return {reach.right, reach.left}; }

// Objects, not functions: each has a type of its own, so that loops are made for it.
inline constexpr auto bothInk = [](uint64_t a, uint64_t b) { return a & b; };
inline constexpr auto anyInk = [](uint64_t a, uint64_t b) { return a | b; };

// A row with a blank word before and two after it, and a second one to work in. Lines reach at most 62 pixels.
class LineRow {
public:
    static constexpr int longestLine = 62;

    LineRow(const IpState& state, int width)
        : width(width), wordCount(wordsForPixels(width) + 2), rows(state, width, 2, 2 * pixelsPerWord) {}

    void load(const uint8_t* pixels) {
        rows.clear(current);
        rows.load(pixels, current);
    }
    void store(uint8_t* pixels, int columns) { storeRow(rows.row(current), columns, pixels); }
    const uint64_t* words() { return rows.row(current); }

    // The line doubles with every step, so that long lines cost few of them.
    template<class Combine> void join(LineReach reach, Combine combine) {
        int wanted = reach.left + reach.right + 1;
        for (int length = 1, step; length < wanted; length += step) {
            step = std::min(length, wanted - length);
            joinWith(step, combine);
        }
        if (reach.left != 0) joinWith(-reach.left, [](uint64_t, uint64_t shifted) { return shifted; });
    }

private:
    // The word before the image takes part: lines that begin there reach into the image.
    template<class Combine> void joinWith(int shift, Combine combine) {
        const uint64_t* __restrict from = rows.row(current) - 1;
        uint64_t* __restrict to = rows.row(1 - current) - 1;
        int bits = shift & (pixelsPerWord - 1);
        from += shift >> 6;
        for (int i = 0; i < wordCount; ++i)
            to[i] = combine(from[i - (shift >> 6)], from[i] << bits | from[i + 1] >> (pixelsPerWord - bits));
        current = 1 - current;
    }

    int width, wordCount, current = 0;
    ShiftedRowWindow rows;
};
