/*
 * Finds the baseline and the height of a line's small letters from counts of where its fragments
 * start, where they end and how tall they are, and averages the widths of their strokes and gaps.
 * A line gets a geometry only if the three counts agree; otherwise it is marked invalid, and the
 * averages, the test for heavy fragments and the alignment of neighbours pass over it. The rows of
 * the line must be set first, then come geometry, averages and alignment, in this order.
 */
#include "fragments/bands/LineGeometry.h"

#include "fragments/FragmentMeasures.h"
#include "fragments/bands/DeskewedRows.h"

#include <cstdlib>
#include <optional>

namespace {

// A stretch of rows, or of heights, that hold something.
struct Stretch {
    int first, last, sum;
};

// With this many stretches the counts tell nothing.
constexpr size_t tooManyStretches = 20;

// Counts of 0, 2, 3, 0, 1 give the stretches 1 to 2 with sum 5 and 4 to 4 with sum 1. The limit is
// tested when a stretch closes, and the empty result then leaves the line without a geometry.
std::vector<Stretch> Hist_FindRuns(const std::vector<int>& counts) {
    std::vector<Stretch> stretches;
    bool isOpen = false;
    for (int i = 0; i < int(counts.size()); ++i) {
        if (counts[i] > 0) {
            if (!isOpen) stretches.push_back({i, i, 0});
            stretches.back().last = i;
            stretches.back().sum += counts[i];
        } else if (isOpen && stretches.size() == tooManyStretches) {
            return {};
        }
        isOpen = counts[i] > 0;
    }
    return stretches;
}

// The smallest share of all fragments that makes a stretch count.
int weightFloor(const std::vector<Stretch>& stretches) {
    // A stretch must exceed an eighth: of 20 fragments it needs 3. Below 8 fragments the floor is
    // 0 and every stretch counts.
    int sum = 0;
    for (const Stretch& stretch : stretches) sum += stretch.sum;
    return sum / 8;
}

template<class Iterator> std::optional<Stretch> firstAbove(Iterator from, Iterator to, int floor) {
    const auto found = std::find_if(from, to, [floor](const Stretch& stretch) { return stretch.sum > floor; });
    if (found == to) return std::nullopt;
    return *found;
}

std::optional<Stretch> Hist_FirstRunAbove(const std::vector<Stretch>& stretches) {
    return firstAbove(stretches.begin(), stretches.end(), weightFloor(stretches));
}

// Searching from the end gives the lowest stretch that counts, as rows grow downwards.
std::optional<Stretch> Hist_LastRunAbove(const std::vector<Stretch>& stretches) {
    return firstAbove(stretches.rbegin(), stretches.rend(), weightFloor(stretches));
}

int Hist_ArgMaxFirst(const std::vector<int>& counts, const Stretch& in) {
    return int(std::max_element(counts.begin() + in.first, counts.begin() + in.last + 1) - counts.begin());
}

// Among equal counts this takes the lowest row, whereas Hist_ArgMaxFirst takes the highest. Used
// on tops and bottoms, ties therefore make the letters lower, not taller.
int Hist_ArgMaxLast(const std::vector<int>& counts, const Stretch& in) {
    int best = in.first;
    for (int i = in.first; i <= in.last; ++i)
        if (counts[i] >= counts[best]) best = i;
    return best;
}

// Rounds halves up, so 7 over 2 gives 4. The count must not be 0, which Frag_StrokeMeasures
// ensures by starting at 1.
int roundedMean(int64_t sum, int64_t count) { return int((count / 2 + sum) / count); }

}

StrokeMeasures Frag_StrokeMeasures(const FragmentRecord& fragment, int limit) {
    const RunList* list = Frag_GetRuns(fragment);
    if (!list) return {};
    // A row with n runs has n - 1 gaps, hence the row count is subtracted.
    const int64_t runs = std::max(int(list->runs.size()), 1),
                  gaps = std::max(int(list->runs.size()) - list->rowCount, 1);
    int64_t lengths = 0, gapWidths = 0;
    for (int row = 0; row < list->rowCount; ++row) {
        for (int i = list->rowIndex[row]; i < list->rowIndex[row + 1]; ++i) {
            lengths += list->runs[i].last - list->runs[i].first;
            if (i > list->rowIndex[row]) gapWidths += list->runs[i].first - list->runs[i - 1].last;
        }
    }
    // A mean from too few runs or gaps is given as 0, which callers take as unknown. An upright
    // stroke of 20 rows with one run in each, measured with a limit of 10, has a runLength but a
    // gapWidth of 0.
    return {runs > limit ? roundedMean(lengths, runs) : 0, gaps > limit ? roundedMean(gapWidths, gaps) : 0};
}

bool Grp_IsHeavyFragment(const FragmentRecord& fragment, const FragmentGroupRecord& line) {
    if (!line.geometryValid) return false;
    const StrokeMeasures strokes = Frag_StrokeMeasures(fragment, Box_Height(fragment.box) / 2);
    // An average of 0 is unknown and decides nothing. With averages of 4 and 6, runs over 8 or
    // gaps over 15 make a fragment heavy.
    return (line.avgRunLength != 0 && strokes.runLength > 2 * line.avgRunLength) ||
           (line.avgGapWidth != 0 && strokes.gapWidth > 2 * line.avgGapWidth + line.avgGapWidth / 2);
}

void Grp_EstimateLineGeometry(FragmentGroupRecord& line, int minLineHeight) {
    line.geometryValid = false;
    const int rows = line.bottomRow - line.topRow + 1;
    if (line.main.empty() || rows < 1) return;

    // The counts are indexed from topRow, so topRow and bottomRow must enclose all tall fragments
    // of the line. Heights start at 0 and need one element more.
    std::vector<int> tops(rows), bottoms(rows), heights(rows + 1);
    for (const auto& fragment : line.main) {
        const int height = Box_Height(fragment->box);
        if (height < minLineHeight) continue;
        const RowRange own = deskewedRows(*fragment);
        ++tops[own.top - line.topRow];
        ++bottoms[own.bottom - line.topRow];
        ++heights[height];
    }
    // The lowest tops belong to letters without ascenders, the highest bottoms to letters without
    // descenders, and the smallest heights to letters with neither. Taking these ends keeps
    // capitals and tails from setting the measure.
    const auto topStretch = Hist_LastRunAbove(Hist_FindRuns(tops));
    const auto baseStretch = Hist_FirstRunAbove(Hist_FindRuns(bottoms));
    const auto heightStretch = Hist_FirstRunAbove(Hist_FindRuns(heights));
    if (!topStretch || !baseStretch || !heightStretch) return;

    // The rows where letters start and end must agree with how tall the letters are.
    const int height = (heightStretch->first + heightStretch->last) / 2;
    // Tops in rows 10 to 12 and bottoms in rows 30 to 31 allow heights from 19 to 22; with 25 the
    // line stays invalid.
    if (height < baseStretch->first - topStretch->last + 1 || height > baseStretch->last - topStretch->first + 1)
        return;

    line.geometryValid = true;
    line.geoBaseRow = line.topRow + Hist_ArgMaxFirst(bottoms, *baseStretch);
    line.geoTopLineRow = line.topRow + Hist_ArgMaxLast(tops, *topStretch);
    line.geoXHeight = line.geoBaseRow - line.geoTopLineRow + 1;
}

void Grp_ComputeStrokeAverages(FragmentGroupRecord& line) {
    line.avgGapWidth = 0;
    if (!line.geometryValid) return;
    int runLengths = 0, runCount = 0, gapWidths = 0, gapCount = 0;
    for (const auto& fragment : line.main) {
        const int halfHeight = Box_Height(fragment->box) / 2;
        // Low fragments such as dots and dashes would distort the averages. With a geoXHeight of
        // 24 a fragment needs at least 18 rows.
        if (halfHeight <= line.geoXHeight / 3) continue;
        const StrokeMeasures strokes = Frag_StrokeMeasures(*fragment, halfHeight);
        // Each fragment adds its own mean, so a wide one weighs no more than a narrow one; those
        // that gave 0 are not counted.
        runLengths += strokes.runLength;
        runCount += strokes.runLength > 0;
        gapWidths += strokes.gapWidth;
        gapCount += strokes.gapWidth > 0;
    }
    if (runCount) line.avgRunLength = runLengths / runCount;
    if (gapCount) line.avgGapWidth = gapWidths / gapCount;
}

void Grp_AlignLineGeometry(FragmentGroupList& lines) {
    FragmentGroupRecord* upper = nullptr;
    for (FragmentGroupRecord& lower : lines.records) {
        if (upper && upper->geometryValid && lower.geometryValid) {
            const int upperHeight = upper->geoXHeight, lowerHeight = lower.geoXHeight;
            // Only neighbours of similar size are aligned: heights of 24 and 20 pass, as 4 is less
            // than 6. Others keep the claims they had.
            if (std::abs(upperHeight - lowerHeight) < std::max(upperHeight, lowerHeight) / 4) {
                const int middle = (upper->geoBaseRow + lower.geoTopLineRow) / 2;
                // No line claims more than its own height beyond its letters. With heights of 20,
                // a base at 100 and the next top at 160, the claims end at 120 and start at 140;
                // with that top at 112, both meet at 106.
                upper->claimBottom = std::min(middle, upper->geoBaseRow + upperHeight);
                lower.claimTop = std::max(middle, lower.geoTopLineRow - lowerHeight);
            }
        }
        upper = &lower;
    }
}
