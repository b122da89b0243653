#pragma once

// Contours and thickness of a word's ink, column by column, and what they say of places to cut.

#include <vector>

struct Lattice;

struct ColumnProfiles {
    // Smoothed; -1 in columns without ink.
    std::vector<int> top, bottom, ink;
    // Above 0: a good place to cut, the more so the larger. See also CutMark.
    std::vector<int> marks;
};

namespace CutMark {
enum { Neutral = 0, Avoid = -1, Taken = -2 }; // Taken: an earlier cut of the same chunk
}

// Measures the columns from first to last, and marks where notches in both contours and thin ink meet.
// `isUpright`: the chunk there is taller than wide.
void Wc_ColumnCutMarks(Lattice&, int first, int last, bool isUpright);
