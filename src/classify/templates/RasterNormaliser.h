// Brings letter images to one small size, whatever size they were printed in.
#pragma once

#include "classify/templates/ShapePattern.h"
#include "imaging/bitmap/ByteRaster.h"

#include <array>
#include <optional>
#include <vector>

// Fills `target`, whose width and height the caller has set, with 0 and 1: a pixel is ink when enough of the area that
// it covers in `source` is. How much is enough rises with the blackness of the source, so that thin print does not
// vanish and heavy print does not fill up. False, with `target` unchanged, when the source has no ink.
bool Rn_Scale(const ByteRaster& source, ByteRaster& target);

// The same for the size of patterns, of ink that is known by its runs: that takes a fraction of the time.
class PatternOfRuns {
public:
    PatternOfRuns(int width, int height);

    void add(int row, int first, int last) {
        const Parts &upToEnd = before[size_t(last) + 1], &upToStart = before[size_t(first)];
        for (size_t i = 0; i < upToEnd.size(); ++i) rows[size_t(row)][i] += upToEnd[i] - upToStart[i];
        pixels += last - first + 1;
    }

    int ink() const { return pixels; }
    std::optional<ShapePattern> pattern() const; // none without ink

private:
    // Of each column of the pattern, which has as many parts as the source has columns
    using FourParts = int __attribute__((vector_size(16)));
    using Parts = std::array<FourParts, patternSide / 4>;

    int width, height, pixels = 0;
    std::vector<Parts> before; // each column of the source, and its end
    std::vector<Parts> rows;   // that are ink
};
