/*
 * Finds, from the gaps of one line, the width above which a gap parts two words, and the narrower
 * and wider limits around it. measureSpaces runs one SpaceSearch, which reads the gap counts and
 * writes its results into the metrics. findBounds must run first, because it sets lowerGap, which
 * the later steps read. Inside its bounds, findThreshold looks for widths that do not occur or are
 * rare, then corrects a result that would give too few or too many spaces. Short lines look for a
 * jump between neighbouring gaps first. The loops rely on the values standing in rising order.
 */
#include "lines/SpaceThreshold.h"

#include "engine/control/Parameters.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

constexpr int fewGaps = 15;

struct Bounds {
    int letterGap;             // the usual gap between letters
    int lastNarrow, firstWide; // a threshold lies between the gaps that can be inside a word and those that can not
};

// The widest gap that is not far away from all others, as those between columns are.
int gapCeiling(const ValueCounts& gaps) {
    const auto& values = gaps.values();
    // Among fewer than 30 gaps three would be more than a tenth of all, so none is set aside.
    if (gaps.total() < 30) return gaps.largest();
    int passed = 0;
    for (size_t i = 0; i + 1 < values.size(); ++i) {
        passed += values[i].count;
        // At most three gaps are left out, and only behind a step of more than 40. With 48 gaps up
        // to 20 wide and two of 90, passed is 48 at the value 20, and 20 is returned.
        const bool isLastNear = passed >= gaps.total() - 3 && values[i + 1].value > values[i].value + 40;
        if (isLastNear) return values[i].value < 3 ? gaps.largest() : values[i].value;
    }
    return gaps.largest();
}

// Where the most gaps lie within 3 pixels; the wider one of two equals.
int densestGap(const ValueCounts& gaps) {
    const auto& values = gaps.values();
    int most = 0, densest = 0;
    for (size_t i = 0; i < values.size(); ++i) {
        int count = 0;
        // The window holds the value itself and the next three widths. Its lower edge is the
        // result, not its middle.
        for (size_t j = i; j < values.size() && values[j].value < values[i].value + 4; ++j) count += values[j].count;
        if (count < most) continue;
        most = count;
        densest = values[i].value;
    }
    return densest;
}

// How many gaps, counted from the narrowest, lie before the widest jump in the upper half.
int countBeforeJump(const ValueCounts& gaps) {
    const auto& values = gaps.values();
    const int total = gaps.total();
    // Of 40 gaps, 20 to 34 must lie before a jump for it to count, and it must be wider than 1.
    // Without such a jump the answer is 40 - 10 - 5 = 25.
    int passed = 0, widest = 1, found = total - total / 4 - total / 8;
    for (size_t i = 0; i + 1 < values.size(); ++i) {
        passed += values[i].count;
        const int jump = values[i + 1].value - values[i].value;
        if (passed < total / 2 || passed > total - total / 8 - 1 || jump <= widest) continue;
        widest = jump;
        found = passed;
    }
    return found;
}

// Standard deviation of the gaps between two places in their order.
double spread(const ValueCounts& gaps, int from, int to) {
    double count = 0, sum = 0, squares = 0;
    int passed = 0;
    for (const ValueCount& entry : gaps.values()) {
        // An entry fills the places from passed to passed + count. Only its part inside the range
        // is weighed.
        const int first = std::max(passed, from), end = std::min(passed + entry.count, to);
        passed += entry.count;
        if (first >= end) continue;
        const double times = end - first;
        count += times;
        sum += times * entry.value;
        squares += times * entry.value * entry.value;
    }
    // Rounding can bring the variance of equal gaps just below zero, and the root of that would
    // not be a number.
    return count > 0 ? std::sqrt(std::max(0.0, squares / count - sum / count * (sum / count))) : 0;
}

class SpaceSearch {
public:
    // Gaps are counted in columns, so the height is converted: 20 rows at 200 by 100 dpi are 40
    // columns.
    SpaceSearch(const GapMeasures& measures, LineMetrics& metrics)
        : line(measures), gaps(measures.gaps), metrics(metrics), width(metrics.charWidth),
          height(metrics.charHeight * measures.xDpi / std::max(measures.yDpi, 1)) {}

    void run() {
        const Bounds bounds = findBounds();
        const int threshold = gaps.total() < fewGaps ? thresholdOfShortLine(bounds) : findThreshold(bounds);
        metrics.wordSpace = threshold;
        // A threshold of 12 gives 12 + 2 + 1 = 15.
        metrics.upperWordSpace = threshold + (threshold + 4) / 8 + 1;
        metrics.letterGap = findLetterGapLimit(threshold);
    }

private:
    const GapMeasures& line;
    const ValueCounts& gaps;
    LineMetrics& metrics;
    const int width, height; // of a letter, in columns

    bool hasPitch() const { return metrics.pitchClass != 0; }

    // The median, or on a line with many and varied gaps the place where they are densest. If a
    // gap below that place already exceeds the limit, the first such gap is taken, so the result
    // can lie above the limit.
    int typicalGap(int limit) const {
        const int total = gaps.total();
        const bool isTellingLine = !line.manySpecks && !line.boldStrokes && total >= 15 && gaps.values().size() >= 5 &&
                                   gaps.largest() >= 8 && !readsPoorPrint();
        // Leaves out the narrowest eighth and what lies behind the widest jump. If the rest
        // differs little, the median describes it well enough.
        if (!isTellingLine || spread(gaps, std::max(total / 8, 2), countBeforeJump(gaps)) < 4)
            return gaps.median(limit);
        const int densest = densestGap(gaps);
        for (const ValueCount& entry : gaps.values()) {
            if (entry.value >= densest) break;
            if (entry.value > limit) return entry.value;
        }
        return densest;
    }

    int usualLetterGap() const {
        int gap = metrics.lowerGap;
        // Fewer than 11 letters to the inch: at 300 dpi this holds from a width of 28 on.
        if (width != 0 && line.xDpi / width < 11) gap = typicalGap(gaps.largest()) + 1;
        if (hasPitch() && !gaps.empty()) {
            const size_t next = gaps.medianPlace(height * 3 / 8) + 1;
            if (next < gaps.values().size()) {
                const int value = gaps.values()[next].value;
                // Too wide a step after the median would already be a space, so the gap found
                // before is kept.
                if (value < 3 * gap && value < height / 2) gap = value;
            }
        }
        return gap;
    }

    // Without a narrower gap the bound itself comes back.
    int lastGapBelow(int bound) const {
        int last = bound;
        for (const ValueCount& entry : gaps.values()) {
            if (entry.value >= bound) break;
            last = entry.value;
        }
        return last;
    }

    int firstGapAbove(int bound, int otherwise) const {
        for (const ValueCount& entry : gaps.values()) {
            if (entry.value > bound) return entry.value;
        }
        return otherwise;
    }

    // With width 24, height 32, no pitch, a usual gap of 4 and wide gaps of 14, 15 and 18, b is
    // first 18, then cut to 2 * 4 + 2 + 1 = 11. c falls from 26 over 14 to 3 * 4 = 12. The result
    // is {4, 11, 12}.
    Bounds findBounds() {
        metrics.lowerGap = typicalGap(gapCeiling(gaps) / 2);
        int a = usualLetterGap();
        const int wide = std::max(a, (width + 3) / 6);
        // The search stops before its bound; the + 1 lets it reach the widest gap.
        int b = lastGapBelow(std::min(hasPitch() ? width + wide / 2 : height * 3 / 4, gaps.largest() + 1));
        if (!hasPitch()) b = std::min(b, 2 * wide + 2 + wide / 4);
        b = std::max(b, width / 16 + 1);
        int c = width + width / 8 - 1;
        c = std::min({c, firstGapAbove(b, c), 3 * wide});
        if (hasPitch()) c = std::max(c, wide + width);
        c = std::min(c, 2 * b - a);
        a = std::min(a, b);
        // lastNarrow ends below firstWide in any case. If it falls below letterGap too,
        // widestEmptyStretch finds nothing to search and returns the threshold it was given.
        b = std::min(b, c - 1);
        return {a, b, c};
    }

    // The start of the widest stretch without any gap, between the bounds.
    int widestEmptyStretch(const Bounds& bounds, int threshold, int& before, int& widest) const {
        widest = 0;
        for (int gap = bounds.letterGap; gap <= bounds.lastNarrow; ++gap) {
            const int wider = gaps.above(gap);
            if (wider == 0) break;
            int end = gap + 1;
            while (end < bounds.firstWide && gaps.above(end) == wider) ++end;
            // With bounds {4, 11, 12}, letter gaps up to 6 and spaces from 14 on, end runs to 12
            // when gap is 6. The widths 7 to 11 are empty, the stretch is 5 and the threshold
            // becomes 7.
            const int stretch = end - gap - 1;
            if (stretch > 0 && stretch >= widest) {
                widest = stretch;
                // findThreshold goes back to this earlier value if the new one leaves too few
                // spaces.
                before = threshold;
                threshold = gap + 1;
            }
        }
        return threshold;
    }

    // The rarest gap between the usual one and the hill of wider ones. Neighbouring widths count together.
    int valley(const Bounds& bounds, int threshold) const {
        int hill = 0, least = 0;
        for (const ValueCount& entry : gaps.values()) {
            if (entry.value <= bounds.lastNarrow || entry.count <= least) continue;
            least = entry.count;
            hill = entry.value;
        }
        // The sum of three neighbouring widths must be below the count of the hill alone. Without
        // a hill the loop does not run and the threshold stays.
        for (int gap = bounds.letterGap + 1; gap < hill; ++gap) {
            const int count = gaps.above(gap - 2) - gaps.above(gap + 1);
            if (count >= least) continue;
            least = count;
            threshold = gap;
        }
        return threshold;
    }

    int findThreshold(const Bounds& bounds) const {
        const int a = bounds.letterGap;
        const int least = std::max(a + a / 4, a + 1);
        const int usual = std::max(gaps.empty() ? width / 4 + 1 : typicalGap(width / 2) + 2, least);
        int before = least, widest = 0;
        int threshold = widestEmptyStretch(bounds, least, before, widest);
        if (widest < 2 && gaps.total() > 15) threshold = valley(bounds, threshold);

        const int wider = gaps.above(a);
        // If 20 gaps are wider than the usual one, five spaces or fewer are too few.
        const bool cutsTooFew = wider > 2 && gaps.above(threshold) <= wider / 4;
        const bool isTooWide = threshold > metrics.charHeight / 4 && threshold > 4 * a;
        if (cutsTooFew || isTooWide) {
            // A usual gap of 3 gives 5, and one of 8 gives 12, or 18 with a pitch.
            threshold = a < 4 ? a + 2 : a + std::max(2, a / 2);
            if (hasPitch()) threshold += threshold / 2;
        }
        const int spaces = std::max(gaps.above(threshold), 1);
        // More than 15 gaps to a space make words too long to be likely: 100 gaps with 6 spaces
        // give 103 / 6 = 17.
        if (threshold >= 2 * a && (gaps.total() + spaces / 2) / spaces > 15) threshold = before;
        if (usual > threshold && usual < threshold + width / 4) threshold = usual;

        threshold = std::min(threshold, 2 * metrics.charHeight);
        // Comes after the upper limit, so that leastSpace wins over it.
        threshold = std::max(threshold, line.leastSpace);
        // The cap may undercut leastSpace but adds no space, since no gap is wider than the
        // widest.
        return gaps.empty() ? threshold : std::min(threshold, std::max(gaps.largest(), 0));
    }

    // Few gaps tell nothing of what is usual. A space is the first gap that is twice as wide as the next narrower one;
    // without such a gap only one that no letters could leave between them.
    int thresholdOfShortLine(const Bounds& bounds) const {
        const auto& values = gaps.values();
        for (size_t i = 0; i + 1 < values.size(); ++i) {
            // Letters that touch or overlap count as 1 apart, or their gap could not be doubled
            // sensibly.
            const int narrow = std::max(values[i].value, 1), wide = values[i + 1].value;
            // With a height of 30 and gaps of 3, 4 and 12, the step from 4 to 12 passes both tests
            // and gives 4 + 8 / 3 = 6.
            if (wide >= 2 * narrow && 3 * wide >= height) return narrow + (wide - narrow) / 3;
        }
        const int least = std::max(findThreshold(bounds), hasPitch() ? width : height / 3);
        return gaps.empty() ? least : std::min(least, std::max(gaps.largest(), 0));
    }

    int findLetterGapLimit(int threshold) const {
        const int usual = metrics.lowerGap, spaces = gaps.above(threshold);
        const int least = std::min(std::max({threshold - threshold / 4, (width + 2) / 4, usual}), threshold - 1);
        int limit;
        if (threshold == line.leastSpace) {
            limit = line.leastSpace - 1;
            if (usual >= least - 1) limit = std::max(limit, least + 1);
        } else {
            // Goes down while hardly any gaps are added to the spaces: beside 20 spaces two more
            // are let pass, a third stops it.
            int gap = threshold;
            while (gap > least && gaps.above(gap) < spaces + std::max(1, (spaces + 4) / 8)) --gap;
            limit = std::max(least + 1, gap - 1);
        }
        // A threshold close to the usual gap is doubtful, so the limit is put above it when gaps
        // crowd there.
        return 2 * threshold <= 5 * usual && isCrowdedAround(threshold) ? threshold + 2 : limit;
    }

    // Whether gaps lie so close to the threshold that it may have cut a word.
    bool isCrowdedAround(int threshold) const {
        const int usual = metrics.lowerGap;
        const ValueCount *below = nullptr, *above = nullptr;
        for (const ValueCount& entry : gaps.values()) {
            if (entry.value < threshold) below = &entry;
            if (entry.value > threshold && !above) above = &entry;
        }
        // Gaps exactly as wide as the threshold are on neither side. If there are no others, the
        // threshold parts nothing and counts as crowded.
        if (!below) return !above;
        const int distance = threshold - below->value;
        if (!above) return 2 * distance < 3 * usual;
        const bool isNear = distance < 2 || distance < usual / 2;
        // A near gap below is suspicious if the next one above is far off, or if more than two
        // gaps share its width.
        return isNear && (2 * (above->value - threshold) >= 3 * usual || below->count > 2);
    }
};

} // namespace

void measureSpaces(const GapMeasures& measures, LineMetrics& metrics) { SpaceSearch(measures, metrics).run(); }
