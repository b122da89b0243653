/*
 * Measures how wide a stroke is at its upper or lower end, serif included. View answers for either
 * end how far it lies from the letter's edge and what touches it, so Font_SerifWidths can walk
 * outward from a stem the same way for both. EndMeasure keeps its marks between calls, so an
 * earlier call can cut short the walk of a later one.
 */
#include "lines/fonts/StrokeEndWidths.h"

#include <algorithm>

namespace {

constexpr int endRows = 3;

int widestOf(std::span<const GlyphRun> runs) {
    int widest = 0;
    for (const GlyphRun& run : runs) widest = std::max(widest, run.width());
    return widest;
}

// The stroke as seen from one of its ends.
struct View {
    const GlyphStroke& stroke;
    End end;

    const Touching& beyond() const { return end == End::Lower ? stroke.below : stroke.above; }
    // Rows between the stroke's end and that of the letter.
    int distance(int letterHeight) const {
        return end == End::Lower ? letterHeight - 1 - stroke.bottomRow() : stroke.topRow();
    }
    std::span<const GlyphRun> lastRuns() const {
        const std::span<const GlyphRun> runs = stroke.runs;
        const size_t count = std::min<size_t>(endRows, runs.size());
        return end == End::Lower ? runs.last(count) : runs.first(count);
    }
};

} // namespace

EndMeasure::EndMeasure(std::span<const GlyphStroke> strokes, int letterHeight)
    : strokes(strokes), letterHeight(letterHeight), isUsed(strokes.size()) {}

std::optional<EndWidth> EndMeasure::Font_SerifWidths(int number, End end, int strokeWidth) {
    const auto view = [&](int stroke) { return View{strokes[size_t(stroke)], end}; };
    // The end must lie within a third of the letter's height from its edge: at height 30, 9 rows
    // pass and 10 do not.
    if (3 * view(number).distance(letterHeight) >= letterHeight) return {};

    // A serif begins a stroke of its own where it is much wider than the stem.
    int last = number, width = widestOf(view(number).lastRuns());
    while (view(last).beyond().count == 1) {
        const int next = view(last).beyond().first;
        if (isUsed[size_t(next)]) break;
        last = next;
        isUsed[size_t(last)] = true;
        width = std::max(width, widestOf(strokes[size_t(last)].runs));
        if (width > 3 * strokeWidth) return {}; // a bar
    }
    // Marked only here, so a stem given up as a bar stays open to later walks, while the strokes
    // walked through stay marked.
    isUsed[size_t(number)] = true;

    const int distance = view(last).distance(letterHeight);
    if (4 * distance >= letterHeight) return {};
    // The width counts only when the walk came within 2 rows of the letter's edge; else it is 0,
    // not known.
    const int single = distance < endRows ? width : 0;
    if (view(last).beyond().count == 2) {
        const Touching& branches = view(last).beyond();
        const int spread = strokes[size_t(branches.last)].runs.front().last - view(last).lastRuns().front().first + 1;
        return EndWidth{single, std::max(width, spread)};
    }
    return EndWidth{single, single};
}
