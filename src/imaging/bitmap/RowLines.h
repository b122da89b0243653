#pragma once

// Erosion and dilation of a single row by a line: every pixel is joined with its neighbours.

#include "imaging/bitmap/ShiftedRowWindow.h"

#include <algorithm>

struct LineReach {
    int left, right; // neighbours on either side
};

constexpr LineReach mirrored(LineReach reach) { return {reach.right, reach.left}; }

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
    void join(LineReach reach, Join how) {
        if (isBlank()) return; // as many rows of a page are
        int wanted = reach.left + reach.right + 1;
        for (int length = 1, step; length < wanted; length += step) {
            step = std::min(length, wanted - length);
            joinWithNext(wordsAndBorder(current), wordCount, step, how);
        }
        if (reach.left == 0) return;
        joinShifted(wordsAndBorder(1 - current), wordsAndBorder(current), wordCount, -reach.left, Join::Replace);
        current = 1 - current;
    }

private:
    bool isBlank() {
        const uint64_t* first = wordsAndBorder(current);
        return std::all_of(first, first + wordCount, [](uint64_t word) { return word == 0; });
    }

    // The word before the image takes part: lines that begin there reach into the image.
    uint64_t* wordsAndBorder(int row) { return rows.row(row) - 1; }

    int width, wordCount, current = 0;
    ShiftedRowWindow rows;
};
