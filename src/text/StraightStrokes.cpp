#include "text/StraightStrokes.h"

#include <array>
#include <cmath>
#include <cstdlib>

namespace {

constexpr double steepest = 48.0 / 256;

int sideOf(const InkExtent& extent, StrokeSide side) { return side == StrokeSide::Near ? extent.min : extent.max; }

// The ends of a stroke are often worn.
int firstTold(const StrokeProfile& profile) { return int(profile.size()) / 16; }
int endTold(const StrokeProfile& profile) { return int(profile.size() - profile.size() / 16); }

} // namespace

std::optional<FittedLine> Ln_FitLine(const StrokeProfile& profile, StrokeSide side) {
    const int count = int(profile.size()), step = count >= 40 ? (count + 20) / 40 : 1;
    LeastSquares samples;
    for (int place = firstTold(profile); place < endTold(profile); place += step) {
        if (profile[place].hasInk()) samples.add(place, sideOf(profile[place], side));
    }
    if (samples.isEmpty()) return {};
    return samples.line();
}

std::optional<int> Ln_StrokeWidth(const StrokeProfile& profile) {
    constexpr int widest = 99;
    const int count = int(profile.size());
    std::array<int, widest + 2> widths{};
    for (const InkExtent& extent : profile) {
        if (extent.hasInk() && extent.max - extent.min <= widest) ++widths[extent.max - extent.min];
    }
    int narrower = widths[0], thickness = 0;
    for (int width = 1; width < widest && !thickness; ++width) {
        const bool rises = widths[width] > widths[width - 1];
        if (rises && 12 * (widths[width - 1] + widths[width] + widths[width + 1]) >= count)
            thickness = width;
        else if (narrower > count / 8)
            return {};
        narrower += widths[width];
    }
    if (!thickness) return {};

    const InkExtent* previous = nullptr;
    for (int place = firstTold(profile); place < endTold(profile); ++place) {
        const InkExtent& extent = profile[place];
        if (!extent.hasInk() || std::abs(extent.max - extent.min - thickness) > 1) continue;
        if (previous && std::abs(extent.min - previous->min) > thickness + 1) return {};
        previous = &extent;
    }
    return thickness;
}

std::optional<int> Ln_StraightnessWalk(const StrokeProfile& profile, StrokeSide side, int tolerance) {
    const std::optional<FittedLine> line = Ln_FitLine(profile, side);
    if (!line || std::abs(line->slope) > steepest) return {};
    int strays = 0;
    for (int place = firstTold(profile); place < endTold(profile); ++place) {
        if (!profile[place].hasInk() || std::abs(sideOf(profile[place], side) - line->at(place)) > tolerance) ++strays;
    }
    if (strays > int(profile.size()) / 4) return {};
    return Ln_StrokeWidth(profile);
}
