/*
 * Finds the size class that carries the text, going down from the largest until over a third of
 * the ink is reached, and sets the noise limit about five classes below it. Too little ink or too
 * small a text class can drop everything, while a lack of tiny pieces drops nothing.
 */
#include "lines/finder/NoiseThresholds.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace {
constexpr int largest = InkSizes::classes - 1;

// Steps down from the size that carries the text to the one below which pieces are too small for it.
int largestNoiseClass(const InkSizes& sizes, int textClass, int64_t total, bool isObjectAlone) {
    const int leastShare = isObjectAlone ? 9 : 12; // in 1000
    int noise = textClass - 5;
    if (sizes.ink[noise] > total / 16 && sizes.ink[noise + 1] > total / 16) return noise + 1;
    if (sizes.counts[noise] < 5) return noise - 1;
    // With text class 8 and a total of 20000, classes 0 to 3 must hold 240 pixels for class 3 to
    // go, or 180 for an object alone.
    const int64_t below = std::accumulate(sizes.ink.begin(), sizes.ink.begin() + noise + 1, int64_t{0});
    return textClass < largest && below * 1000 / total < leastShare ? noise - 1 : noise;
}

} // namespace

void InkSizes::add(int64_t pixels, int pieces) {
    // 100 pixels have a bit width of 7 and go to class 6; 0 pixels are classed like 1.
    const int size = std::clamp(int(std::bit_width(uint64_t(std::max<int64_t>(pixels, 1)))) - 1, 0, largest);
    counts[size] += pieces;
    ink[size] += pixels;
}

void InkSizes::add(const InkSizes& others) {
    for (int size = 0; size < classes; ++size) {
        counts[size] += others.counts[size];
        ink[size] += others.ink[size];
    }
}

NoiseThreshold Ln_DecideNoiseThreshold(const InkSizes& sizes, bool hasNeighbours, bool isObjectAlone) {
    constexpr NoiseThreshold all{.dropsAll = true};
    const auto& [counts, ink] = sizes;
    int64_t total = std::accumulate(ink.begin(), ink.end(), int64_t{0});
    if (total < 16) return all;
    const bool setsOneAside = hasNeighbours && counts[largest] == 1 && counts[largest - 1] == 0;
    if (setsOneAside) total -= ink[largest];
    if (ink[0] + ink[1] + ink[2] + ink[3] == 0) return {};

    int text = setsOneAside ? largest - 1 : largest;
    int64_t reached = ink[text];
    while (reached <= total / 3 && text > 0) reached += ink[--text];
    if (text < 3) return setsOneAside ? NoiseThreshold{.ink = 1024} : all;
    const bool isTail = text >= 7 && counts[text - 1] > counts[text] && reached < total / 2;
    if (isTail || (counts[text] == 1 && counts[text - 1] != 0)) --text;

    if (text < 5) return {.ink = ink[0] + ink[1] + ink[2] >= 3 * total / 10 ? 15 : 0};
    // Class 3 gives 15, its largest size; class -1 gives 0.
    return {.ink = (1 << (largestNoiseClass(sizes, text, total, isObjectAlone) + 1)) - 1};
}
