#pragma once

// Finds the glyphs of leaders and hyphens in the page image, where the page text tells only where they must be.

#include "host/HostPage.h"

#include <vector>

struct InkWindow {
    int left, width;
    int baseline, height; // the window ends at the baseline; deeper strokes are followed
};

struct InkGlyph {
    int left, width, top, bottom; // bottom lies outside
};

enum class GlyphBottom {
    FirstBlankRow, // of a leader's dots, which stand alone
    LastInk        // of a hyphen
};

// The first glyphs of the window, at most `most`. Strokes one column wide are no glyphs.
std::vector<InkGlyph> findGlyphs(const hostara::BitImage& image, InkWindow window, int most, GlyphBottom rule);
