#pragma once

// Where all letters have the same pitch, as on a typewriter, each one stands in its own place of a line.

#include "imaging/rects/Box.h"

#include <algorithm>
#include <cmath>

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

// Looks for a grid under the line's fragments, which stand in order. `letterWidth`: of its usual letters, above 0.
// `neighbour`: of a line nearby, for lines of few letters.
LetterGrid Ln_FindLetterGrid(const ScanFragment* first, int letterWidth, int letterHeight,
                             const LetterGrid& neighbour = {});
