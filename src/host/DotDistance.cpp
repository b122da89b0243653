#include "host/DotDistance.h"

#include "host/HostPage.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace hostara {

namespace {

constexpr int farthest = 10; // needles strike 1/72 inch apart or less often, and scans have up to 600 dots to the inch

// How much of the ink has ink so many pixels further on
using Meetings = std::array<int64_t, 2 * farthest + 1>;

// By how much more of it than a pixel nearer and a pixel farther
int64_t peakAt(int distance, const Meetings& ink) {
    const int64_t* const here = &ink[size_t(distance)];
    return 2 * here[0] - here[-1] - here[1];
}

// The ink of dots meets that of the next ones, even where they touch; solid strokes meet themselves less with each
// pixel. In grey grounds nearly all dots have a next one, in letters about half. `behind`: how many per cent of the ink
// must have ink behind the next dot, too.
int distanceIn(const Meetings& ink, int behind) {
    for (int distance = 3; distance <= farthest; ++distance) {
        const int64_t next = ink[size_t(distance)], peak = peakAt(distance, ink);
        if (25 * peak <= ink[0] || peak < peakAt(distance + 1, ink)) continue;
        return 4 * next > ink[0] && 3 * next < 2 * ink[0] && 100 * ink[size_t(2 * distance)] > behind * ink[0]
                   ? distance
                   : 0;
    }
    return 0;
}

// Letters of dots show it from top to bottom, and a grey picture in its place.
template<class Count> int distanceOnPage(const BitImage& image, int behind, const Count& countAt) {
    constexpr int rows = 100, leastInk = 125, everyFourth = 4 * 8; // of the words of a row
    constexpr size_t fewest = 3;                                   // two lines of tiny letters may well look so
    Meetings all{};
    std::vector<Meetings> parts;
    const int end = image.height - int(all.size());
    for (int top = 0; top < end; top += rows) {
        Meetings ink{};
        for (int y = top; y < std::min(top + rows, end); ++y)
            for (int i = 0; i < image.bytesPerRow; i += everyFourth) countAt(y, i, ink);
        if (ink[0] < leastInk) continue;
        for (size_t i = 0; i < ink.size(); ++i) all[i] += ink[i];
        parts.push_back(ink);
    }
    const int distance = distanceIn(all, behind);
    const auto hasDots = [&](const Meetings& ink) { return 50 * peakAt(distance, ink) > ink[0]; };
    return distance && parts.size() >= fewest && 3 * std::ranges::count_if(parts, hasDots) > 2 * std::ssize(parts)
               ? distance
               : 0;
}

}

DotDistance dotDistance(const BitImage& image) {
    constexpr int severalDotsHigh = 20; // tiny letters have strokes at one distance, but only two or three
    const auto pixelsAt = [&image](int y, int byte) {
        const uint8_t* const from = &image.rows[size_t(y) * size_t(image.bytesPerRow)] + byte;
        uint64_t pixels = 0;
        if (byte + 8 <= image.bytesPerRow)
            std::memcpy(&pixels, from, 8);
        else if (byte < image.bytesPerRow)
            std::memcpy(&pixels, from, size_t(image.bytesPerRow - byte));
        return pixels;
    };
    const int down = inFastestForm([&] {
        return distanceOnPage(image, severalDotsHigh, [&](int y, int byte, Meetings& ink) {
            const uint64_t own = pixelsAt(y, byte);
            if (!own) return;
            for (int k = 0; k < int(ink.size()); ++k) ink[size_t(k)] += std::popcount(own & pixelsAt(y + k, byte));
        });
    });
    if (!down) return {};
    const int across = inFastestForm([&] {
        return distanceOnPage(image, 0, [&](int y, int byte, Meetings& ink) {
            const uint64_t own = __builtin_bswap64(pixelsAt(y, byte)), next = __builtin_bswap64(pixelsAt(y, byte + 8));
            ink[0] += std::popcount(own);
            for (int k = 1; k < int(ink.size()); ++k)
                ink[size_t(k)] += std::popcount(own & (own << k | next >> (64 - k)));
        });
    });
    return 4 * std::abs(across - down) <= down ? DotDistance{across, down} : DotDistance{};
}

}
