#include "lines/cutting/WordCutting.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

namespace {

// The gaps of the text in ascending order. Those between columns don't tell how wide its spaces are, only that there
// are some.
std::vector<int> gapsOfText(const ValueCounts& gaps, const LineMetrics& metrics) {
    const int width = metrics.charWidth;
    const int columnGap = metrics.pitchClass == Pitch::Fixed ? width * 5 / 2 : width * 7 / 4;
    std::vector<int> found;
    for (const ValueCount& entry : gaps.values()) {
        if (entry.value <= columnGap) found.insert(found.end(), size_t(entry.count), entry.value);
    }
    if (gaps.above(columnGap)) found.insert(std::ranges::upper_bound(found, width), width);
    // Two letters by themselves, as in two small cells, are not spaced so widely. But mind the 1s of 11.
    if (found.size() == 1) found[0] = std::min(found[0], std::max(width, metrics.charHeight));
    return found;
}

int differences(const int* first, const int* end, int usual) {
    int sum = 0;
    for (; first != end; ++first) sum += std::abs(*first - usual);
    return sum;
}

struct Division {
    int letterGap;          // the usual one
    int widest, firstSpace; // the widest gap between letters and the narrowest between words; equal without spaces
    int cost = INT_MAX;

    int step() const { return firstSpace - widest; }
};

// Gaps between letters are alike, and so are those between words: where both groups differ least, words end.
Division divide(const std::vector<int>& gaps, const LineMetrics& metrics) {
    // Broken letters are narrow, but not low.
    const int width = std::max(metrics.charWidth, metrics.charHeight * 3 / 4), count = int(gaps.size());
    const bool isFixed = metrics.pitchClass == Pitch::Fixed;
    const int *first = gaps.data(), *end = first + count;
    Division best{first[count / 2], gaps.back(), gaps.back()};
    Division ofLongWords = best;
    for (int letters = 1; letters < count; ++letters) {
        const int widest = first[letters - 1], firstSpace = first[letters];
        const int letterGap = first[letters / 2], space = first[letters + (count - letters) / 2];
        // Capitals are wide, and their spaces are not, but these stand out. Letters that touch tell no gap.
        const bool isNarrowSpace = metrics.isOfCapitals && widest > 0 && firstSpace > 2 * widest;
        const int leastStep = (width * (isNarrowSpace ? 20 : 30) + 99) / 100;
        // Thin letters stand far apart where all have the same pitch. So do those of a line of figures, but less.
        const int leastSpace = isFixed ? std::min(width * 85 / 100, letterGap * 5 / 2) : leastStep;
        if (firstSpace == widest || firstSpace < leastSpace || space - letterGap < leastStep) continue;
        const int cost = 3 * differences(first, first + letters, letterGap) +
                         4 * differences(first + letters, end, space) - 3 * (firstSpace - widest);
        const Division found{letterGap, widest, firstSpace, cost};
        if (cost < best.cost) best = found;
        if (2 * letters >= count && widest < width && cost < ofLongWords.cost) ofLongWords = found;
    }
    // Loose print has narrow and wider gaps within words. Its spaces stand out, unlike the widest ones of a formula.
    if (ofLongWords.step() >= 2 * best.step()) return ofLongWords;
    return best;
}

} // namespace

void measureSpaces(const ValueCounts& gaps, LineMetrics& metrics) {
    const std::vector<int> ofText = gapsOfText(gaps, metrics);
    const int unknown = metrics.charWidth / 4 + 1;
    const Division division = ofText.empty() ? Division{unknown, unknown, unknown} : divide(ofText, metrics);
    const int threshold = std::max(division.widest + (division.firstSpace - division.widest) * 2 / 5, 0);
    metrics.lowerGap = division.letterGap;
    metrics.wordSpace = threshold;
    metrics.upperWordSpace = threshold + (threshold + 4) / 8 + 1;
}
