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

struct MeetingsOnPage {
    Meetings all{};
    std::vector<Meetings> parts{}; // those with ink
    int partsDown = 0;             // that lie below each other
};

uint64_t pixelsAt(const BitImage& image, int y, int byte) {
    uint64_t pixels = 0;
    const uint8_t* const from = &image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(byte)];
    if (byte + 8 <= image.bytesPerRow)
        std::memcpy(&pixels, from, 8);
    else
        std::memcpy(&pixels, from, size_t(image.bytesPerRow - byte));
    return pixels;
}

void countAt(int y, int byte, int reach, const BitImage& image, Meetings& ink) {
    const uint64_t own = pixelsAt(image, y, byte);
    if (!own) return;
    for (int k = 0; k <= reach; ++k) ink[size_t(k)] += std::popcount(own & pixelsAt(image, y + k, byte));
}

// In one of so many words of each row
MeetingsOnPage countMeetings(const BitImage& image, int reach, int wordsApart) {
    constexpr int rows = 100, bytes = 64, leastInk = 500;
    MeetingsOnPage page;
    const int end = image.height - int(page.all.size());
    for (int top = 0; top < end; top += rows) {
        const size_t above = page.parts.size();
        for (int left = 0; left < image.bytesPerRow; left += bytes) {
            Meetings ink{};
            for (int y = top; y < std::min(top + rows, end); ++y)
                for (int i = left; i < std::min(left + bytes, image.bytesPerRow); i += 8 * wordsApart)
                    countAt(y, i, reach, image, ink);
            for (size_t i = 0; i < ink.size(); ++i) page.all[i] += ink[i];
            if (wordsApart * ink[0] >= leastInk) page.parts.push_back(ink);
        }
        page.partsDown += page.parts.size() > above;
    }
    return page;
}

// By how much more of the ink than a pixel nearer and a pixel farther
int64_t peakAt(int distance, const Meetings& ink) {
    const int64_t* const here = &ink[size_t(distance)];
    return 2 * here[0] - here[-1] - here[1];
}

// The ink of dots meets that of the next ones, even where they touch; solid strokes meet themselves less with each
// pixel. In grey grounds nearly all dots have a next one.
int distanceToNext(const Meetings& ink) {
    constexpr int widest = 6; // of dots that touch in part
    for (int distance = 3; distance <= farthest; ++distance) {
        const int64_t next = ink[size_t(distance)], peak = peakAt(distance, ink);
        if (25 * peak <= ink[0] || peak < peakAt(distance + 1, ink)) continue;
        if (distance > widest && ink[size_t(distance / 2)] > next) return 0; // every third dot of a coarse scan
        return 10 * next > 3 * ink[0] && 3 * next < 2 * ink[0] ? distance : 0;
    }
    return 0;
}

// Needles strike alike all over the page. The dots of a grey ground are far clearer than those at the blurred edges of
// the print beside it.
bool areAllOver(const MeetingsOnPage& page, int distance) {
    constexpr int fewestDown = 3; // two lines of tiny letters may well look so
    if (page.partsDown < fewestDown) return false;
    std::vector<double> peaks;
    for (const Meetings& part : page.parts) peaks.push_back(double(peakAt(distance, part)) / double(part[0]));
    std::ranges::sort(peaks);
    const double inMost = peaks[peaks.size() / 3], clearest = peaks[9 * peaks.size() / 10];
    return inMost > .02 && 2 * inMost > clearest;
}

// Some seven dots high: the strokes of tiny letters stand at one distance, too, but are only three, and a grey picture
// goes on.
bool areLetters(const MeetingsOnPage& page, int distance) {
    const Meetings& ink = page.all;
    const int64_t next = ink[size_t(distance)], second = ink[size_t(2 * distance)], third = ink[size_t(3 * distance)];
    return 5 * (second + third) < 8 * next && 3 * (second + peakAt(distance, ink)) > ink[0] && 7 * third > ink[0] &&
           areAllOver(page, distance);
}

// A glance tells that most print has no dots.
int distanceOnPage(const BitImage& image) {
    const int distance = distanceToNext(countMeetings(image, farthest + 2, 4).all);
    return distance && areLetters(countMeetings(image, 3 * distance, 1), distance) ? distance : 0;
}

}

int dotDistance(const BitImage& image) {
    return inFastestForm([&] { return distanceOnPage(image); });
}

}
