#include "host/DotDistance.h"

#include "host/HostPage.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <vector>

namespace hostara {

namespace {

constexpr int farthest = 9; // needles strike 1/72 inch apart or less often, and scans have up to 600 dots to the inch

// How much of the ink has ink so many rows below
using Meetings = std::array<int64_t, 3 * farthest + 1>;

// By how much more of it than a pixel nearer and a pixel farther
int64_t peakAt(int distance, const Meetings& ink) {
    const int64_t* const here = &ink[size_t(distance)];
    return 2 * here[0] - here[-1] - here[1];
}

// The ink of dots meets that of the next ones, even where they touch; solid strokes meet themselves less with each
// pixel. Letters are at least seven dots high: tiny ones have strokes at one distance, too, but only three. In grey
// grounds nearly all dots have a next one.
int distanceIn(const Meetings& ink) {
    constexpr int widest = 6; // of dots that touch in part
    for (int distance = 3; distance <= farthest; ++distance) {
        const size_t toNext = size_t(distance);
        const int64_t next = ink[toNext], second = ink[2 * toNext], third = ink[3 * toNext];
        const int64_t peak = peakAt(distance, ink);
        if (25 * peak <= ink[0] || peak < peakAt(distance + 1, ink)) continue;
        if (distance > widest && ink[toNext / 2] > next) return 0; // every third dot of a coarse scan
        const bool areManyDotsHigh = second < next && 3 * (second + peak) > ink[0] && 7 * third > ink[0];
        return 10 * next > 3 * ink[0] && 3 * next < 2 * ink[0] && areManyDotsHigh ? distance : 0;
    }
    return 0;
}

uint64_t pixelsAt(const BitImage& image, int y, int byte) {
    uint64_t pixels = 0;
    const uint8_t* const from = &image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(byte)];
    if (byte + 8 <= image.bytesPerRow)
        std::memcpy(&pixels, from, 8);
    else
        std::memcpy(&pixels, from, size_t(image.bytesPerRow - byte));
    return pixels;
}

void countAt(int y, int byte, const BitImage& image, Meetings& ink) {
    const uint64_t own = pixelsAt(image, y, byte);
    if (!own) return;
    for (int k = 0; k < int(ink.size()); ++k) ink[size_t(k)] += std::popcount(own & pixelsAt(image, y + k, byte));
}

// Letters of dots show it from top to bottom, and a grey picture in its place.
int distanceOnPage(const BitImage& image) {
    constexpr int rows = 100, leastInk = 125, everyFourth = 4 * 8; // of the words of a row
    constexpr size_t fewest = 3;                                   // two lines of tiny letters may well look so
    Meetings all{};
    std::vector<Meetings> parts;
    const int end = image.height - int(all.size());
    for (int top = 0; top < end; top += rows) {
        Meetings ink{};
        for (int y = top; y < std::min(top + rows, end); ++y)
            for (int i = 0; i < image.bytesPerRow; i += everyFourth) countAt(y, i, image, ink);
        if (ink[0] < leastInk) continue;
        for (size_t i = 0; i < ink.size(); ++i) all[i] += ink[i];
        parts.push_back(ink);
    }
    const int distance = distanceIn(all);
    const auto hasDots = [&](const Meetings& ink) { return 50 * peakAt(distance, ink) > ink[0]; };
    return distance && parts.size() >= fewest && 3 * std::ranges::count_if(parts, hasDots) > 2 * std::ssize(parts)
               ? distance
               : 0;
}

}

int dotDistance(const BitImage& image) {
    return inFastestForm([&] { return distanceOnPage(image); });
}

}
