#pragma once

// A chunk as the template matcher sees it.

#include "classify/templates/ShapePattern.h"

#include <optional>

struct SChunk;

struct MatchQuery {
    ShapePattern pattern;
    int width, height; // pixels; the height as it would be on a page with the same resolution both ways
    int aspect;        // width * 128 / height, at most 255
    bool hasPieces;    // several
    bool isSmall() const { return height < smallHeight; }
    int aspectClass() const { return aspect / 16; }

    static constexpr int smallHeight = 12;
};

enum class GapClosing { Off, On };

// Empty for chunks too wide or too high to be a character, and when gaps are to be closed and there are none.
// `straighten` makes very narrow ones upright and lower first.
std::optional<MatchQuery> Tm_BuildQuery(SChunk&, bool straighten, GapClosing);
