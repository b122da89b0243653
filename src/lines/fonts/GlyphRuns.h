#pragma once

// The ink of a letter as runs, made smaller where letters are large.

#include <optional>
#include <vector>

struct SChunk;

struct GlyphRun {
    int row, first, last;
    int width() const { return last - first + 1; }
};

struct GlyphRuns {
    std::vector<GlyphRun> runs; // from the top row down, each row from the left
    int height = 0;
};

// How often letters of this height are halved, so that about a hundred rows remain at most.
int halvingsFor(int tallestLetter);
// Of the letter's tallest piece: without dots and accents. Empty for a letter whose ink is gone.
GlyphRuns Font_RunProfile(const SChunk&, int halvings);

// How far the letter's foot lies to the right of its head, in 1/1024 pixels for each row. Nothing for a single row.
std::optional<int> Font_RunDrift(const GlyphRuns&);
