#pragma once

// The strokes of a letter: runs below one another that change little from row to row.

#include "lines/fonts/GlyphRuns.h"

#include <span>

struct Touching {
    int count = 0;             // strokes of the next row that touch it
    int first = -1, last = -1; // the leftmost and rightmost of them, by index
};

struct GlyphStroke {
    std::vector<GlyphRun> runs; // one for each row
    Touching above, below;

    int rows() const { return int(runs.size()); }
    int topRow() const { return runs.front().row; }
    int bottomRow() const { return runs.back().row; }
};

// None when the letter is a thicket of strokes, as noise is.
std::vector<GlyphStroke> Font_TraceStrokes(const GlyphRuns&);

// In 1/1024 pixels.
struct EdgeLine {
    int slope;     // for each row; a letter that leans to the right has one below 0
    int mean;      // place in the middle row
    int deviation; // mean distance of the values from the line
};
inline constexpr int noSlope = 9999;
EdgeLine Font_LineFit(std::span<const int> values);
