#include "host/StrokeWidth.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <bit>

namespace hostara {

namespace {

struct Run {
    int first, end;
    int height; // so many rows of connected ink end with it
};

// 32 of them. A row may end with any byte.
uint32_t pixelsAt(const uint8_t* bytes, int bytesLeft) {
    if (bytesLeft >= 4) return uint32_t(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    uint32_t pixels = 0;
    for (int i = 0; i < bytesLeft; ++i) pixels |= uint32_t(bytes[i]) << (24 - 8 * i);
    return pixels;
}

void findRuns(const BitImage& image, int y, std::vector<Run>& runs) {
    const uint8_t* const row = &image.rows[size_t(y) * size_t(image.bytesPerRow)];
    runs.clear();
    uint32_t isInRun = 0;
    for (int x = 0; x < image.width; x += 32) {
        const uint32_t pixels = pixelsAt(row + x / 8, image.bytesPerRow - x / 8);
        for (uint32_t edges = pixels ^ (pixels >> 1 | isInRun << 31); edges; isInRun ^= 1) {
            const int place = std::countl_zero(edges);
            edges ^= 0x80000000 >> place;
            if (x + place >= image.width) return;
            if (isInRun)
                runs.back().end = x + place;
            else
                runs.push_back({x + place, image.width, 1});
        }
    }
}

}

Strokes strokesOf(const BitImage& image) {
    constexpr int widest = 50, lowestLetter = 5, highestDot = 8, lowestTallLetter = 17;
    int64_t ink = 0, strokes = 0, pieces = 0, letters = 0, lettersAboveDots = 0, tallLetters = 0;
    std::vector<Run> above, runs;
    for (int y = 0; y < image.height; ++y) {
        inFastestForm([&] { findRuns(image, y, runs); });
        auto nearest = above.begin();
        for (auto& [first, end, height] : runs) {
            while (nearest != above.end() && nearest->end < first) ++nearest;
            for (auto other = nearest; other != above.end() && other->first <= end; ++other)
                height = std::max(height, other->height + 1);
            if (end - first <= widest) ink += end - first, ++strokes;
            pieces += height == 1;
            letters += height == lowestLetter;
            lettersAboveDots += height == highestDot + 1;
            tallLetters += height == lowestTallLetter;
        }
        std::swap(above, runs);
    }
    if (10 * letters <= pieces) return {widest, false};
    // Dotted rulings have thousands of dots. A few headlines above tiny print are no text.
    constexpr int fewest = 200;
    const bool hasDots = tallLetters >= fewest && 2 * tallLetters >= lettersAboveDots;
    return {double(ink) / double(strokes), 3 * tallLetters < letters && !hasDots};
}

}
