#include "fragments/bands/LineBands.h"
#include "imaging/Median.h"

#include <algorithm>
#include <optional>

namespace {

using Bands = std::list<FragmentGroupRecord>;

// One less than the height
int topToBottom(const FragmentGroupRecord& band) { return band.bottomRow - band.topRow; }

// Accents and dots are far apart and simple; a line of small print is neither.
bool Dk_SmallBandMayMerge(const FragmentGroupRecord& band, int gapLimit) {
    constexpr int mostSimpleRuns = 2; // in a row
    int good = 2, bad = 0;
    const auto judgeShape = [&bad](const FragmentRecord& fragment) {
        const int height = Box_Height(fragment.box);
        const int runsInRow = height ? fragment.runCount / height : 0;
        if (runsInRow > mostSimpleRuns) bad += runsInRow;
    };
    for (auto place = band.main.begin(); place != band.main.end(); ++place) {
        const auto next = std::next(place);
        if (band.main.size() > 1) judgeShape(**place);
        if (next != band.main.end()) ++((*next)->box.left - (*place)->box.right < gapLimit ? bad : good);
    }
    return bad == 0 || good > bad;
}

// Above 0: the fragments that no band took fit the previous band better if it takes this one. Below 0: the next band.
int Dk_ZoneFitVote(const FragmentGroupRecord& previous, const FragmentGroupRecord& band,
                   const FragmentGroupRecord& next, const DKDecomposer& zone) {
    const RowRange upper{previous.claimTop, std::max(previous.claimBottom, band.claimBottom)};
    const RowRange lower{std::min(band.claimTop, next.claimTop), next.claimBottom};
    int vote = 0;
    for (const auto& fragment : zone.mainList) {
        if (Box_Height(fragment->box) < zone.minLineHeight) continue;
        const RowRange rows = deskewedRows(*fragment);
        if (rows.bottom < upper.top) continue;
        if (rows.top > lower.bottom) break;
        vote += Dk_OverlapsMost(upper, rows) - Dk_OverlapsMost(lower, rows);
    }
    return vote;
}

// 1: the fragment is nearer to the ink above it, in the previous band; -1: to the ink below it; 0: none is near.
int Dk_NearerNeighbourVote(const FragmentGroupRecord& next, const FragmentRecord& fragment,
                           const FragmentGroupRecord& previous) {
    const RowRange own = deskewedRows(fragment);
    const auto nearest = [&fragment](const OCR::FragmentList& line, auto distanceTo) {
        std::optional<int> distance;
        for (const auto& other : line) {
            if (other->box.right < fragment.box.left) continue;
            if (other->box.left > fragment.box.right) break;
            const int toOther = distanceTo(deskewedRows(*other));
            if (!distance || toOther < *distance) distance = toOther;
        }
        return distance;
    };
    const auto above = nearest(previous.main, [own](RowRange other) { return own.top - other.bottom; });
    const auto below = nearest(next.main, [own](RowRange other) { return other.top - own.bottom; });
    if (!above && !below) return 0;
    return above && (!below || *above < *below) ? 1 : -1;
}

bool belongsToPrevious(const FragmentGroupRecord& previous, const FragmentGroupRecord& band,
                       const FragmentGroupRecord& next, const DKDecomposer& zone) {
    if (const int vote = Dk_ZoneFitVote(previous, band, next, zone)) return vote > 0;
    int vote = 0;
    for (const auto& fragment : band.main) vote += Dk_NearerNeighbourVote(next, *fragment, previous);
    return vote > 0;
}

void mergeInto(FragmentGroupRecord& line, FragmentGroupRecord& band) {
    line.main.splice(line.main.end(), band.main);
    Frag_SortListByLeft(line.main);
}

// Without what is far taller than its letters, as the line of a chart
int heightOfPrint(const FragmentGroupRecord& band) {
    std::vector<int> heights;
    for (const auto& fragment : band.main) heights.push_back(Box_Height(fragment->box));
    if (heights.empty()) return 0;
    const int letter = medianOf(heights);
    return std::ranges::max(heights) > 4 * letter ? 2 * letter : topToBottom(band);
}

// Much lower than the other band, and close to it.
bool isSmallBeside(int bandHeight, int gap, const FragmentGroupRecord& other) {
    const int limit = int(heightOfPrint(other) / 2.5);
    return bandHeight < limit && gap < limit;
}

// One walk over the bands. Returns whether any were merged.
bool mergeOnce(DKDecomposer& zone) {
    Bands& bands = zone.groups.records;
    auto previous = bands.end(); // the last one that stayed
    bool hasMerged = false;
    for (auto band = bands.begin(); band != bands.end();) {
        const auto next = std::next(band);
        const int extent = topToBottom(*band);
        const bool isNearPrevious = previous != bands.end() && previous->bandEnd > 0 &&
                                    isSmallBeside(extent, band->topRow - previous->bottomRow, *previous);
        const bool isNearNext = next != bands.end() && isSmallBeside(extent, next->topRow - band->bottomRow, *next);
        if ((!isNearPrevious && !isNearNext) || !Dk_SmallBandMayMerge(*band, 2 * extent)) {
            previous = band;
            band = next;
            continue;
        }
        if (isNearPrevious && (!isNearNext || belongsToPrevious(*previous, *band, *next, zone))) {
            mergeInto(*previous, *band);
            previous->claimBottom = band->claimBottom;
            previous->bandEnd = band->bandEnd;
            previous->bottomRow = band->bottomRow;
        } else {
            mergeInto(*next, *band);
            next->claimTop = band->claimTop;
            next->bandStart = band->bandStart;
            next->topRow = band->topRow;
        }
        bands.erase(band);
        band = next;
        hasMerged = true;
    }
    return hasMerged;
}

}

void Dk_MergeSmallBands(DKDecomposer& zone) {
    // A line that has grown may be large enough now to take the next row of accents.
    bool hasMerged = false;
    while (mergeOnce(zone)) hasMerged = true;
    if (hasMerged) Dk_AssignTallFragments(zone.mainList, zone.groups, zone.minLineHeight);
}
