#pragma once

// What the strokes of a word's letters show of slant and serifs, and the verdicts on it.

#include <array>

enum class Verdict { No, Yes, Undecided };

using Counts = std::array<int, 200>;

// Slopes are in 1/1024 pixels for each row. Below 0 the letter leans to the right.
void addSlope(Counts&, int slope, int weight);
// Whether the slopes are those of slanted print. Slopes between slanted and upright say nothing.
Verdict Font_SlantFromHistogram(const Counts&);

struct EndWidths {
    Counts upper, lower;                     // of single strokes
    Counts upperWithBranch, lowerWithBranch; // the same, over both branches where the end forks
    Counts lowerCurled;                      // of letters whose lower ends curl in slanted print; also in `lower`
};
// Whether strokes end in serifs: wider than they are. strokeWidth in 1/1024 pixels.
Verdict Font_ClassFromHistograms(const EndWidths&, int strokeWidth, Verdict isSlanted);
