/*
 * Judges a fragment by the runs and gaps in its rows: many short runs whose number of gaps keeps
 * changing speak for texture. The statistics are gathered in one walk over the spans, and the
 * letter matcher is asked only when they leave the case open.
 */
#include "lines/finder/InkTexture.h"

#include "classify/templates/TemplateMatcher.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "text/SegmentChunk.h"
#include "text/SpanWalk.h"

#include <algorithm>
#include <cstdint>

namespace {

// How well the fragment reads as a letter, 0 to 1000.
int Ln_FragmentCharScore(ScanFragment& fragment) {
    SChunk* chunk = Sc_NewFromFragment(&fragment);
    CandidateList readings;
    const int score = Cls_MatchTemplates(readings, chunk, nullptr, Visit::First);
    Sc_Destroy(chunk);
    return score;
}

} // namespace

RunShapeStats Ln_RunShapeStats(const ScanFragment& fragment) {
    RunShapeStats stats;
    int64_t runSum = 0, gapSum = 0;
    int row = -1, previousLast = 0, gaps = 0, gapsBefore = -1, largest = 0, second = 0;
    const auto endRow = [&] {
        if (row < 0) return;
        stats.gapChanges += gapsBefore >= 0 && gaps != gapsBefore;
        stats.largestGapsSum += largest + second;
        gapsBefore = gaps;
        gaps = largest = second = 0;
    };
    forEachSpan(fragment, [&](const SpanCell& span) {
        if (span.row != row) {
            endRow();
            row = span.row;
        } else {
            const int gap = span.first - previousLast - 1;
            gapSum += gap;
            ++gaps;
            ++stats.gaps;
            // Must run before largest is raised: gaps of 3, 7 and 5 leave 7 and 5.
            second = std::max(second, std::min(gap, largest));
            largest = std::max(largest, gap);
        }
        runSum += span.last - span.first + 1;
        ++stats.runs;
        previousLast = span.last;
    });
    // The last row has no successor that would close it.
    endRow();
    if (stats.runs) stats.meanRun = float(runSum) / float(stats.runs);
    if (stats.gaps) stats.meanGap = float(gapSum) / float(stats.gaps);
    return stats;
}

bool Ln_IsTexture(ScanFragment& fragment) {
    const int width = Box_Width(fragment.box), height = Box_Height(fragment.box);
    const RunShapeStats stats = Ln_RunShapeStats(fragment);
    // A box of 40 by 40 needs at least 50 runs and more than 11 changes to go on.
    if (4 * stats.runs < 5 * std::max(width, height) || float(stats.gapChanges) <= 0.275F * float(height) ||
        stats.meanRun >= pageLimits().shortRun || stats.meanGap >= 0.3F * float(width))
        return false;
    if (height <= pageLimits().smallestTextHeight) return true;
    constexpr int poorScore = 200;
    // For that box the two largest gaps of the rows may add up to 560 at most; the matcher runs
    // only if this holds.
    return 100 * int64_t(stats.largestGapsSum) <= 35 * int64_t(width) * height &&
           Ln_FragmentCharScore(fragment) < poorScore;
}
