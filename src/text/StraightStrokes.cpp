#include "text/StraightStrokes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

namespace {

constexpr double steepest = 48.0 / 256;

int sideOf(const InkExtent& extent, StrokeSide side) { return side == StrokeSide::Near ? extent.min : extent.max; }

// The ends of a stroke are often worn.
int firstTold(const StrokeProfile& profile) { return int(profile.size()) / 16; }
int endTold(const StrokeProfile& profile) { return int(profile.size() - profile.size() / 16); }

std::vector<int> samplesOf(const StrokeProfile& profile) {
    const int count = int(profile.size()), step = count >= 40 ? (count + 20) / 40 : 1;
    std::vector<int> places;
    for (int place = firstTold(profile); place < endTold(profile); place += step)
        if (profile[place].hasInk()) places.push_back(place);
    return places;
}

FittedLine lineThrough(const std::vector<int>& places, const StrokeProfile& profile, StrokeSide side) {
    LeastSquares samples;
    for (const int place : places) samples.add(place, sideOf(profile[place], side));
    return samples.line();
}

// Large letters that touch the stroke draw the line away from it. The half of the places that lie nearest tells better.
FittedLine drawnBack(const FittedLine& line, const StrokeProfile& profile, StrokeSide side) {
    std::vector<int> places = samplesOf(profile);
    std::ranges::stable_sort(places, {},
                             [&](int place) { return std::abs(sideOf(profile[place], side) - line.at(place)); });
    places.resize((places.size() + 1) / 2);
    return lineThrough(places, profile, side);
}

bool followsLine(const StrokeProfile& profile, StrokeSide side, const FittedLine& line, int tolerance) {
    if (std::abs(line.slope) > steepest) return false;
    int strays = 0;
    for (int place = firstTold(profile); place < endTold(profile); ++place) {
        if (!profile[place].hasInk() || std::abs(sideOf(profile[place], side) - line.at(place)) > tolerance) ++strays;
    }
    return strays <= int(profile.size()) / 4;
}

} // namespace

std::optional<FittedLine> Ln_FitLine(const StrokeProfile& profile, StrokeSide side) {
    const std::vector<int> places = samplesOf(profile);
    if (places.empty()) return {};
    return lineThrough(places, profile, side);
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
    const auto isStraightAlong = [&](const FittedLine& fitted) {
        return followsLine(profile, side, fitted, tolerance);
    };
    if (!line || (!isStraightAlong(*line) && !isStraightAlong(drawnBack(*line, profile, side)))) return {};
    return Ln_StrokeWidth(profile);
}
