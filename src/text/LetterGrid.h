#pragma once

// Where all letters have the same pitch, as on a typewriter, each one stands in its own place of a line.

#include "imaging/rects/Box.h"

#include <algorithm>
#include <cmath>
#include <vector>

struct LetterGrid {
    float pitch, start; // of the places, in columns; pitch 0: the line has no grid

    explicit operator bool() const { return pitch > 0; }
    // The places that the ink fills. Letters may reach into the next one.
    int firstPlace(const Box& ink) const { return placeOf(std::min(middle(ink), float(ink.left) + overhang * pitch)); }
    int lastPlace(const Box& ink) const { return placeOf(std::max(middle(ink), float(ink.right) - overhang * pitch)); }

private:
    static constexpr float overhang = 0.4f;
    static float middle(const Box& ink) { return float(ink.left + ink.right) / 2; }
    int placeOf(float column) const { return int(std::floor((column - start) / pitch)); }
};

struct ScanFragment;

// What they tell of a line that has few letters
struct LinesAbove {
    LetterGrid grid{};            // of the last one that had one
    std::vector<float> letters{}; // middles of those in short lines; what stands below each other counts once

    void addShort(const std::vector<float>& middles, int letterWidth);
};

// Looks for a grid under the line's fragments, which stand in order. `letterWidth`: of its usual letters, above 0.
LetterGrid Ln_FindLetterGrid(const ScanFragment* first, int letterWidth, int letterHeight, LinesAbove* = nullptr);
