/*
 * Rates how far the grouped lines look like text, as a percentage with a certainty beside it. The
 * fragments of each line get a doubt from 0 to 1 by how they fill its rows, their height and their
 * runs. The doubts are summed by number and by ink, and both shares make up the result. The lines
 * must be grouped before, and their metrics are computed here before their rows are used.
 */
#include "fragments/GroupMetrics.h"
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/FragmentGrouper.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <cstdlib>

namespace {

// The deskewed rows of a line that its letters keep to
struct LineRows {
    int top, meanLine, base, belowBase, bottom, height;
};

LineRows rowsOf(const FragmentGroupRecord& line) {
    const int height = line.stats.bodyHeight, base = deskewedBaseRow(line);
    return {line.topRow, base - height, base, base + height / 2, line.bottomRow, height};
}

// How far a dot or an accent is from lying on one of the rows, in heights of the line.
float misfitOfMark(RowRange mark, const LineRows& line) {
    int least = INT_MAX;
    for (const int row : {line.top, line.base, line.belowBase, line.meanLine, line.bottom})
        least = std::min(least, std::abs(mark.top - row) + std::abs(mark.bottom - row));
    // A mark counts at least half against text: rows 3 to 6 beside a top at 2, with height 20,
    // give 5 / 20 = 0.25, raised to 0.5.
    return std::clamp(float(least) / float(line.height), 0.5F, 0.6F);
}

// How far a letter is from filling the rows that letters fill.
float misfitOfLetter(RowRange letter, const LineRows& line, bool isNarrow) {
    struct Fit {
        int distance;
        float least;
        bool isFullHeight;
    };
    const auto distance = [&](int top, int bottom) {
        return std::abs(letter.top - top) + std::abs(letter.bottom - bottom);
    };
    std::array<Fit, 4> fits{{{distance(line.meanLine, line.base), 0, false},
                             {distance(line.top, line.base), 0.1F, false},
                             {distance(line.meanLine, line.bottom), 0.1F, false},
                             {distance(line.top, line.bottom), 0.2F, true}}};
    // Stable, so that of equal distances the fit with the lower floor wins.
    std::ranges::stable_sort(fits, {}, &Fit::distance);
    // A narrow bar from top to bottom is judged by the next best fit: 8 rows off in a height of 20
    // gives 0.4 instead of 0.2.
    const Fit& best = fits[fits[0].isFullHeight && isNarrow ? 1 : 0];
    return std::clamp(float(best.distance) / float(line.height), best.least, 1.0F);
}

// From 0 to 1
float unlikeText(const FragmentRecord& fragment, const LineRows& line, const GroupLimits& limits) {
    const Box& box = fragment.box;
    const int height = Box_Height(box), width = Box_Width(box);
    // Whole division: with a line height of 20, 59 rows give 0 and 60 give 1, which alone makes
    // the doubt complete.
    const int tooTall = std::max(height - 2 * line.height, 0) / line.height;
    const float letters = std::max(float(width) * float(limits.yDpi) / (float(limits.xDpi) * float(line.height)), 1.0F);
    const float usualRuns = 4 * float(height) * letters, runs = float(fragment.runCount);
    // Jumps to more than a half as soon as the limit is passed: 100 runs where 80 are usual give
    // 0.625.
    const float tooDense = runs <= usualRuns ? 0 : runs / (2 * usualRuns);
    const bool isNarrow = 2 * int64_t(width) * limits.yDpi < 3 * int64_t(height) * limits.xDpi;
    const float misfit = 3 * height < line.height ? misfitOfMark(deskewedRows(fragment), line)
                                                  : misfitOfLetter(deskewedRows(fragment), line, isNarrow);
    return std::min(float(tooTall) + tooDense + misfit, 1.0F);
}

}

TextRating FragmentGrouper::TextZoneStatistics() {
    double likeText = 0, unlike = 0, textInk = 0, otherInk = 0;
    for (const auto& fragment : fragments) otherInk += fragment->ink;
    for (FragmentGroupRecord& line : output.records) {
        Grp_ComputeLineMetrics(line, float(skew));
        // The misfits divide by this height.
        if (line.stats.bodyHeight == 0) continue;
        const LineRows rows = rowsOf(line);
        double like = 0, other = 0, likeInk = 0;
        for (const auto& fragment : line.main) {
            const double doubt = unlikeText(*fragment, rows, limits);
            like += 1 - doubt;
            other += doubt;
            likeInk += (1 - doubt) * fragment->ink;
            otherInk += doubt * fragment->ink;
        }
        // Few letters earn little trust: one without doubt gives 1 / 2, ten give 10 / 12. Doubt
        // counts double, so a line that is one third doubt gets none.
        const double trust = std::clamp((like - 2 * other) / (other + 2), 0.0, 1.0);
        likeText += like;
        unlike += like * (1 - trust) + other;
        textInk += trust * likeInk;
        otherInk += (1 - trust) * likeInk;
    }
    const auto part = [](double of, double rest) { return of == 0 ? 0 : of / (of + rest); };
    const double text = (part(likeText, unlike) + part(textInk, otherInk)) / 2;
    // The 5 holds certainty down for small zones: 5 against 0 gives only a half.
    const double certainty = std::abs(likeText - unlike) / (likeText + unlike + 5);
    // When ink and number together point another way than number alone, the certainty is 0.
    const bool agree = (text > 0.5) == (likeText > unlike);
    return {int(std::lround(100 * text)), agree ? int(std::lround(100 * certainty)) : 0};
}
