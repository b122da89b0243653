/*
 * Measures a line candidate from its main list and keeps its word starts in step with that list.
 * The steps of Grp_ComputeLineMetrics build on each other: the heights give the body height, this
 * picks the fragments whose bottoms give the base row, and the runs of all but the small pieces
 * give the stroke widths. deskewedBaseRow relies on the body height found there. The word
 * functions need wordStarts in the order of main.
 */
#include "fragments/GroupMetrics.h"

#include "fragments/FragmentHistogram.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/bands/DeskewedRows.h"
#include "imaging/Median.h"

#include <algorithm>

namespace {

constexpr int longestRun = 300; // longer ones count as this
constexpr int tallestSpeck = 300 / 18;
constexpr int shortestSpeckLimit = 5;

// Counts each run as its width less one; Grp_ComputeLineMetrics adds the one again.
void Frag_AddRunLengths(const FragmentRecord& fragment, FragHistogram& lengths) {
    if (const RunList* runs = Frag_GetRuns(fragment))
        for (const ColumnSpan& run : runs->runs) lengths.add(run.last - run.first);
}

// Heights up to the limit are dots, accents and punctuation; the body height is the middle of the others.
int bodyHeightOf(const FragHistogram& heights, int smallLimit, int medianHeight) {
    const int64_t small = Frag_HistRangeSum(heights, 0, smallLimit), total = heights.total;
    if (total == 0) return medianHeight;
    // Skips the small ones and half of the rest: with 4 small among 10, (6 / 2 + 4) * 100 / 10
    // asks for the 70th percentile. If all are small it is the 100th, the greatest height.
    return Frag_HistPercentileCount(heights, int(((total - small) / 2 + small) * 100 / total));
}

}

void Grp_ComputeLineMetrics(FragmentGroupRecord& line, float skew) {
    GroupStats& stats = line.stats;
    line.box = line.main.getBoundingBox();
    const int boxHeight = Box_Height(line.box);

    // One bin more than the height, so that a fragment as high as the box has its own bin.
    FragHistogram heights(boxHeight + 1);
    for (const auto& fragment : line.main) heights.add(Box_Height(fragment->box));
    stats.medianHeight = Frag_HistPercentileCount(heights, 50);
    // A quarter of the median height, kept between 5 and 16: a median of 12 gives 5, 40 gives 10
    // and 100 gives 16.
    const int smallLimit = std::max(std::min(stats.medianHeight / 4, tallestSpeck), shortestSpeckLimit);
    stats.bodyHeight = bodyHeightOf(heights, smallLimit, stats.medianHeight);

    FragHistogram bottoms(boxHeight), runLengths(longestRun), meanRunLengths(longestRun);
    for (const auto& fragment : line.main) {
        const int height = Box_Height(fragment->box);
        // Small pieces are left out, as a dot or accent may end far above the row on which the
        // letters stand.
        if (height > stats.bodyHeight * 3 / 4) bottoms.add(fragment->box.bottom - Box_Top(line.box));
        if (height <= smallLimit || fragment->runCount == 0) continue;
        const int meanRun = std::max(fragment->ink / fragment->runCount - 1, 0);
        meanRunLengths.add(meanRun);
        // Very wide pieces enter with their mean run, once per run, instead of run by run. With
        // 600 ink in 100 runs, bin 5 gets 100 counts.
        if (Box_Width(fragment->box) >= longestRun)
            runLengths.add(meanRun, fragment->runCount);
        else
            Frag_AddRunLengths(*fragment, runLengths);
    }

    stats.boxTopRow = Box_Top(line.box);
    stats.boxBottomRow = Box_Bottom(line.box);
    stats.baseRow = stats.boxTopRow + Frag_HistPercentileCount(bottoms, 50);
    stats.fullStroke = Frag_HistPercentileCount(runLengths, 50) + 1;
    stats.strokeWidth = Frag_HistPercentileIndex(runLengths, 50) + 1;
    // No one is added here, since the percentile count already lies one above the bin that reaches
    // the share, unless that is the top bin. The lower of the two results holds.
    stats.thinStroke = std::min(Frag_HistPercentileCount(runLengths, 2), Frag_HistPercentileCount(meanRunLengths, 2));
    stats.skew = skew;
    stats.valid = true;
}

int deskewedBaseRow(const FragmentGroupRecord& line) {
    std::vector<int> bottoms;
    for (const auto& fragment : line.main)
        if (4 * Box_Height(fragment->box) > 3 * line.stats.bodyHeight)
            bottoms.push_back(deskewedRows(*fragment).bottom);
    // Without a fragment over three quarters of the body height the line's own bottom row must do.
    if (bottoms.empty()) return line.bottomRow;
    return medianOf(bottoms);
}

void Grp_FixWordStart(FragmentGroupRecord& line, OCR::FragmentList::iterator leaving) {
    auto& starts = line.wordStarts;
    const auto start = std::find(starts.begin(), starts.end(), leaving);
    if (start == starts.end()) return;
    const auto successor = std::next(leaving);
    // The word ends with this fragment if the list ends after it or the next word starts there.
    // Otherwise two entries would point to the same fragment.
    const bool isOnlyFragment =
        successor == line.main.end() || (std::next(start) != starts.end() && *std::next(start) == successor);
    if (isOnlyFragment)
        starts.erase(start);
    else
        *start = successor;
}

Box Frag_CollectGroupFragments(FragmentGroupRecord& line, size_t word, OCR::FragmentVector& fragments) {
    // The word must be a valid index into wordStarts. The last word runs to the end of main.
    const auto end = word + 1 < line.wordStarts.size() ? line.wordStarts[word + 1] : line.main.end();
    fragments.assign(line.wordStarts[word], end);
    return fragments.getBoundingBox();
}
