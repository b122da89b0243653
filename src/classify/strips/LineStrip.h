#pragma once

// A piece of a line as the line network sees it: in greys, and always of one size.

#include "imaging/bitmap/ByteRaster.h"

#include <cstdint>
#include <vector>

inline constexpr int stripRows = 32, stripRowsAboveBase = 23;
inline constexpr float stripCapitalHeight = 17; // rows
inline constexpr int stripBlack = 127;

// How a line is printed, in pixels of the page.
struct LineScale {
    float capitalHeight;
    float pitch; // from one letter of a word to the next, on average

    float rowHeight() const { return capitalHeight / stripCapitalHeight; }
    // Narrow print is widened, so that its letters stand apart in the strip, and wide print narrowed.
    float columnWidth() const;
};

struct LineStrip {
    int columns = 0;
    std::vector<uint8_t> greys; // column by column, from 0 to stripBlack
};

// Letters stand on the upper edge of row `baseline`. The pixels are 0 or 1.
LineStrip stripOf(const ByteRaster& ink, float baseline, const LineScale&);
