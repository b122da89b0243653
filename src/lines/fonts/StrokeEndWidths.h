#pragma once

// How wide the strokes of a letter are, where they end above and below.

#include "lines/fonts/GlyphStrokes.h"

#include <optional>

// 0: not known.
struct EndWidth {
    int single;     // of the stroke, with its serif
    int withBranch; // over both branches where the end forks
};

enum class End { Upper, Lower };

// Strokes that were measured are not measured again as the end of others.
class EndMeasure {
public:
    EndMeasure(std::span<const GlyphStroke> strokes, int letterHeight);

    // Nothing where the stroke has no free end there, near the letter's own. strokeWidth is that of the stroke's
    // middle.
    std::optional<EndWidth> Font_SerifWidths(int stroke, End, int strokeWidth);

private:
    std::span<const GlyphStroke> strokes;
    int letterHeight;
    std::vector<bool> isUsed;
};
