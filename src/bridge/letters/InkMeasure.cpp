#include "bridge/letters/InkMeasure.h"

#include <algorithm>

namespace {

bool isInk(const hostara::BitImage& image, int x, int y) {
    return image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(x / 8)] >> (7 - x % 8) & 1;
}

// Ink of each column from `top` down. A stroke that is still ink at the window's end is followed to its end, and the
// later columns are then read as deep.
struct Profile {
    std::vector<int> ink;
    int depth;
};

Profile columnProfile(const hostara::BitImage& image, int left, int right, int top, int depth) {
    Profile profile{{}, std::min(depth, image.height - top)};
    for (int x = left; x < right; ++x) {
        int ink = 0, read = 0;
        bool lastIsInk = false;
        while (top + read < image.height && (read < profile.depth || lastIsInk)) {
            lastIsInk = isInk(image, x, top + read++);
            ink += lastIsInk;
        }
        if (read > profile.depth) profile.depth = read - 1;
        profile.ink.push_back(ink);
    }
    return profile;
}

}

std::vector<InkGlyph> findGlyphs(const hostara::BitImage& image, InkWindow window, int most, GlyphBottom rule) {
    const int baseline = std::clamp(window.baseline, 0, image.height), height = std::min(window.height, baseline);
    const int top = baseline - height;
    const int left = std::clamp(window.left, 0, image.width),
              right = std::clamp(window.left + window.width, left, image.width);
    const Profile profile = columnProfile(image, left, right, top, height + 2);

    std::vector<InkGlyph> glyphs;
    const auto end = profile.ink.end();
    for (auto first = profile.ink.begin(); int(glyphs.size()) < most;) {
        first = std::find_if(first, end, [](int ink) { return ink > 0; });
        if (first == end) break;
        const auto last = std::find(first, end, 0);
        const int width = int(last - first), start = left + int(first - profile.ink.begin());
        const int x = start + int(std::max_element(first, last) - first);
        first = last;
        if (width < 2) continue;
        const int lowest = std::min(top + profile.depth, image.height);
        int glyphTop = top;
        while (glyphTop < lowest && !isInk(image, x, glyphTop)) ++glyphTop;
        int bottom = rule == GlyphBottom::LastInk ? lowest : glyphTop;
        if (rule == GlyphBottom::LastInk)
            while (bottom > glyphTop && !isInk(image, x, bottom - 1)) --bottom;
        else
            while (bottom < image.height && isInk(image, x, bottom)) ++bottom;
        if (bottom > glyphTop) glyphs.push_back({start, width, glyphTop, bottom});
    }
    return glyphs;
}
