#include "host/DotDistance.h"

#include "host/HostPage.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <numeric>
#include <vector>

namespace hostara {

namespace {

constexpr int nearest = 3, farthest = 9; // needles strike 1/72 inch apart or less often, scans have 200 to 600 dpi

// How many tops of ink have another one so many rows below, up to three distances and a half
using Meetings = std::array<int64_t, 7 * farthest / 2 + 1>;

uint64_t pixelsAt(const BitImage& image, int y, int byte) {
    uint64_t pixels = 0;
    const uint8_t* const from = &image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(byte)];
    if (byte + 8 <= image.bytesPerRow)
        std::memcpy(&pixels, from, 8);
    else
        std::memcpy(&pixels, from, size_t(image.bytesPerRow - byte));
    return pixels;
}

uint64_t topsAt(const BitImage& image, int y, int byte) {
    const uint64_t pixels = pixelsAt(image, y, byte);
    return pixels ? pixels & ~pixelsAt(image, y - 1, byte) : 0;
}

void countAt(int y, int byte, const BitImage& image, Meetings& tops) {
    const uint64_t own = topsAt(image, y, byte);
    if (!own) return;
    tops[0] += std::popcount(own);
    uint64_t above = pixelsAt(image, y, byte);
    for (int k = 1; k < int(tops.size()); ++k) {
        const uint64_t pixels = pixelsAt(image, y + k, byte);
        tops[size_t(k)] += std::popcount(own & pixels & ~above);
        above = pixels;
    }
}

// In one of so many words of each row, for each part of the page that has ink
std::vector<Meetings> countMeetings(const BitImage& image, int wordsApart) {
    constexpr int rows = 100, bytes = 64, fewestTops = 100;
    std::vector<Meetings> parts;
    const int end = image.height - int(Meetings{}.size());
    for (int top = 1; top < end; top += rows)
        for (int left = 0; left < image.bytesPerRow; left += bytes) {
            Meetings tops{};
            for (int y = top; y < std::min(top + rows, end); ++y)
                for (int i = left; i < std::min(left + bytes, image.bytesPerRow); i += 8 * wordsApart)
                    countAt(y, i, image, tops);
            if (wordsApart * tops[0] >= fewestTops) parts.push_back(tops);
        }
    return parts;
}

Meetings sumOf(const std::vector<Meetings>& parts) {
    Meetings sum{};
    for (const Meetings& part : parts)
        for (size_t i = 0; i < sum.size(); ++i) sum[i] += part[i];
    return sum;
}

// The tops of dots stand one, two and three distances apart and hardly ever between, even where the dots touch. Strokes
// of tiny letters stand at one distance, too, but are only three. The distance is in half pixels: needles strike 5.56
// pixels apart in a scan of 400 dots to the inch.
bool areDots(const Meetings& tops, int distance) {
    const auto midway = [&](int count) { return size_t((2 * count + 1) * distance / 4); }; // on to the next distance
    int64_t fewest = tops[0], all = 0, between = 0;
    for (const int count : {1, 2, 3}) {
        const int64_t near = std::accumulate(&tops[midway(count - 1) + 1], &tops[midway(count)], int64_t(0));
        fewest = std::min(fewest, near);
        all += near;
        if (count > 1) between += tops[midway(count - 1)];
    }
    const bool goOn = 20 * fewest > tops[0], haveEnds = all < 2 * tops[0]; // most dots of a grey ground have all three
    const bool areInRows = 8 * fewest > 9 * (distance - 2) * between;      // 4.5 times as many in each as in one midway
    return goOn && haveEnds && areInRows;
}

// Needles strike all over the page. Where it has grey pictures or grounds, only these have dots.
bool isMostPrintOfDots(const std::vector<Meetings>& parts, int distance) {
    const auto hasDots = [&](const Meetings& part) { return areDots(part, distance); };
    return 3 * std::ranges::count_if(parts, hasDots) > 2 * std::ssize(parts);
}

// Small letters of needles are five dots high, of which a few may touch. Others have no five strokes below each other,
// though those of crisp print, and the tops of its tall letters, may all stand at one distance.
bool haveLettersOfDots(const BitImage& image, int distance) {
    constexpr int dots = 5;
    int64_t tops = 0, letters = 0;
    for (int y = 1; y < image.height - dots * farthest; ++y)
        for (int byte = 0; byte < image.bytesPerRow; byte += 8) {
            uint64_t own = topsAt(image, y, byte), second = 0, third = 0; // a stem has one top, however long
            tops += std::popcount(own);
            for (int dot = 1; dot < dots && own; ++dot) {
                uint64_t ink = 0, top = 0;
                const int row = y + dot * distance / 2;
                for (const int near : {row - 1, row, row + 1}) {
                    ink |= pixelsAt(image, near, byte);
                    top |= topsAt(image, near, byte);
                }
                own &= ink;
                third |= second & top;
                second |= top;
            }
            letters += std::popcount(own & third);
        }
    return 100 * letters > tops;
}

// A glance tells that most print has no dots.
int distanceOnPage(const BitImage& image) {
    const Meetings glance = sumOf(countMeetings(image, 16));
    for (int distance = 2 * nearest; distance <= 2 * farthest; ++distance)
        if (areDots(glance, distance))
            return isMostPrintOfDots(countMeetings(image, 1), distance) &&
                           (haveLettersOfDots(image, distance) || haveLettersOfDots(image, distance + 1))
                       ? (distance + 1) / 2
                       : 0;
    return 0;
}

}

int dotDistance(const BitImage& image) {
    return inFastestForm([&] { return distanceOnPage(image); });
}

}
