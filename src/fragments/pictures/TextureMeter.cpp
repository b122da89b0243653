/*
 * Rates how far the ends of a fragment's runs shift from row to row, and how thick its strokes
 * are. measure clears the histogram, lets profileRuns fill it for narrow fragments only, and hands
 * the shortest run that counts to raggednessOf, which compares each row with the ones above and
 * below. The histogram keeps its contents until the next call, so runLengths must be read before
 * that.
 */
#include "fragments/pictures/TextureMeter.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>
#include <cstdlib>

namespace {

int lengthOf(const ColumnSpan& run) { return run.last - run.first + 1; }

// Walks along one row's runs while those of a neighbouring row are asked about from left to right.
class Neighbours {
public:
    explicit Neighbours(std::span<const ColumnSpan> row) : next(row.begin()), end(row.end()) {}

    // The first one that reaches the run, or touches it by a corner. Shorter ones are passed over while others follow
    // that touch it too.
    const ColumnSpan* touching(const ColumnSpan& run, int shortest) {
        // The cursor never goes back, so runs must be asked about from left to right. It stays on
        // the run it returns, which may touch the next one too.
        for (; next != end; ++next) {
            if (run.first > next->last + 1) continue;
            const auto after = std::next(next);
            if (lengthOf(*next) >= shortest || after == end || after->first > run.last + 1) break;
        }
        return next != end && next->first <= run.last + 1 ? &*next : nullptr;
    }

private:
    std::span<const ColumnSpan>::iterator next, end;
};

bool covers(const ColumnSpan& outer, const ColumnSpan& inner) {
    return inner.first >= outer.first && inner.last <= outer.last;
}

}

TextureMeter::TextureMeter(int dpi)
    : xDpi(dpi), largestShift(dpi / 140), longRun(dpi / 50), widest(std::max(dpi / 2 - 1, 1)), lengths(dpi / 2) {}

// Returns the shortest run that counts: an eighth of the ink may lie in shorter ones.
int TextureMeter::profileRuns(const FragmentRecord& fragment, InkTexture& texture) {
    int longest = 0;
    for (const ColumnSpan& run : fragment.runs.runs) {
        lengths.add(lengthOf(run) - 1);
        longest = std::max(longest, lengthOf(run));
    }
    int shortest = 1, shorterRuns = 0;
    int64_t shorterInk = 0;
    // With 800 ink the limit is 100: 40 runs of 1 and 25 of 2 make 90, and 10 runs of 3 would make
    // 120, so 3 is the shortest that counts. Below 8 ink the limit is 0 and every run counts.
    for (; shortest < longest; ++shortest) {
        const int64_t count = lengths.bins[shortest - 1], ink = count * shortest;
        if (shorterInk + ink >= fragment.ink / 8) break;
        shorterInk += ink;
        shorterRuns += int(count);
    }
    // The median of the runs that count: with 100 runs, 65 of them shorter, the walk ends at the
    // length that takes the total past 82.
    const int64_t middle = (int64_t(fragment.runs.runs.size()) - shorterRuns) / 2 + shorterRuns;
    int64_t passed = shorterRuns;
    int length = shortest - 1;
    while (passed <= middle && length < longest) passed += lengths.bins[length++];
    texture.ink = fragment.ink - shorterInk;
    texture.strokeWidth = length;
    return shortest;
}

int64_t TextureMeter::raggednessOf(const RunList& runs, int shortest) const {
    const int64_t coveredPenalty = 4 * xDpi / 280, lonePenalty = 10 * xDpi / 280;
    int64_t sum = 0;
    for (int row = runs.firstRow; row < runs.firstRow + runs.rowCount; ++row) {
        Neighbours above(runsOfRow(runs, row - 1)), below(runsOfRow(runs, row + 1));
        for (const ColumnSpan& run : runsOfRow(runs, row)) {
            if (lengthOf(run) < shortest) continue;
            const auto isCoveredBy = [&](const ColumnSpan& other) {
                return lengthOf(other) > longRun && covers(other, run);
            };
            if (const ColumnSpan* upper = above.touching(run, shortest)) {
                const int left = std::abs(upper->first - run.first), right = std::abs(upper->last - run.last);
                if (left <= largestShift && right <= largestShift) {
                    // Each half is cut off by itself, so shifts of 1 and 2 columns cost 0 + 1, and
                    // a shift of 1 is free.
                    sum += left / 2 + right / 2;
                    continue;
                }
                if (isCoveredBy(*upper)) {
                    sum += coveredPenalty;
                    continue;
                }
            }
            const ColumnSpan* lower = below.touching(run, 1);
            sum += lower && isCoveredBy(*lower) ? coveredPenalty : lonePenalty;
        }
    }
    return sum;
}

InkTexture TextureMeter::measure(const FragmentRecord& fragment) {
    // Only the bins up to the old top are cleared, so top must not be reset before this.
    std::fill_n(lengths.bins.begin(), lengths.top + 1, 0);
    lengths.total = lengths.top = 0;
    InkTexture texture{};
    int shortest = 1;
    if (Box_Width(fragment.box) < widest) {
        shortest = profileRuns(fragment, texture);
    } else {
        texture.ink = fragment.ink;
        texture.strokeWidth = fragment.runCount ? fragment.ink / fragment.runCount : 0;
    }
    texture.strokeWidth = std::clamp(texture.strokeWidth, 1, widest);
    texture.raggedness = raggednessOf(fragment.runs, shortest);
    return texture;
}
