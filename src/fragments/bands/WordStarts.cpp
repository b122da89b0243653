// Where the words of a line start: ink that stands above one another makes a cluster, and the gaps between the clusters
// fall into narrow ones within words and wide ones between them.

#include "engine/Rulings.h"
#include "fragments/CellParity.h"
#include "fragments/DKDecomposer.h"
#include "fragments/FragmentMarks.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

using FragmentPlace = OCR::FragmentList::iterator;

// Only rulings that cross the middle row of the line count, so one that ends just above or below
// it does not divide it.
std::vector<int> Dk_RulingCentres(int topRow, int baseRow) {
    const int middle = (topRow + baseRow) / 2;
    std::vector<int> centres;
    for (const RulingRecord& ruling : Eng_GetVerticalRulings())
        if (ruling.box.top < middle && middle < ruling.box.bottom)
            centres.push_back((ruling.box.left + 1 + ruling.box.right) / 2);
    std::sort(centres.begin(), centres.end());
    return centres;
}

// Of a cluster, against a third of the line's height.
int Dk_SizeClass(int height, int width, int third) {
    // The order of the tests matters. With a third of 10, a cluster 8 high and 30 wide is Short,
    // though its shape is Wide; at 12 high it is Wide, and 12 high by 3 wide is Narrow. None is
    // left for those from square to twice as wide as high.
    if (height < third) return SizeClass::Short;
    if (2 * height < width) return SizeClass::Wide;
    if (height >= 4 * width) return SizeClass::Narrow;
    if (width < height) return SizeClass::Upright;
    return SizeClass::None;
}

// Half of the narrower box must be shared. Columns 10 to 19 and 15 to 24 share five of ten and
// pass; 16 to 25 share four and fail.
bool overlapEnough(const Box& a, const Box& b) {
    const int common = std::min(a.right, b.right) - std::max(a.left, b.left);
    const int smaller = std::min(a.right - a.left, b.right - b.left);
    return common + 1 >= (smaller + 1) / 2;
}

// Marks the cluster that starts here. Returns the place after it.
FragmentPlace Dk_ClusterFrom(FragmentPlace head, FragmentPlace end, int third) {
    Box cluster = (*head)->box;
    (*head)->mark = FragmentMark::Head;
    FragmentPlace next = std::next(head);
    // Relies on fragments sorted by their left edge: the cluster's left never moves, and the first
    // one that fails ends it. Each is compared with the grown cluster, not with the head alone.
    for (; next != end && (*next)->box.left < cluster.right && overlapEnough(cluster, (*next)->box); ++next) {
        const Box& own = (*next)->box;
        cluster = {.left = cluster.left,
                   .top = std::min(cluster.top, own.top),
                   .right = std::max(cluster.right, own.right),
                   .bottom = std::max(cluster.bottom, own.bottom)};
        (*next)->mark = FragmentMark::Member;
    }
    (*head)->clusterRight = cluster.right;
    // A class set earlier stands. Otherwise the size of the whole cluster decides, so the box must
    // be complete by now.
    if ((*head)->sizeClass == SizeClass::None)
        (*head)->sizeClass = Dk_SizeClass(Box_Height(cluster), Box_Width(cluster), third);
    return next;
}

// How often each gap between clusters occurs in a line.
struct DkGapHistogram {
    // Wider gaps share the last bin. add() does not check its index, so callers must keep gaps
    // within 0 and this.
    static constexpr int widestGap = 90;
    std::array<int, widestGap + 1> counts{};
    int top = -1; // widest gap that occurs

    void add(int gap, int times = 1) {
        counts[gap] += times;
        top = std::max(top, gap);
    }
};

DkGapHistogram Dk_GapHistogram(const std::vector<FragmentRecord*>& heads, int third) {
    DkGapHistogram gaps;
    for (size_t i = 0; i < heads.size(); ++i) {
        const FragmentRecord& head = *heads[i];
        // Letters that touch hide the gaps between them.
        const int height = Box_Height(head.box);
        // A head 60 wide and 20 high counts as three letters, which adds two gaps of 0.
        if (head.sizeClass == SizeClass::Wide && height > third)
            gaps.add(0, std::max(Box_Width(head.box) / height - 1, 0));
        if (i + 1 == heads.size()) break;
        const FragmentRecord& next = *heads[i + 1];
        // Narrow clusters have extra white beside them, so each one takes a pixel off: a gap of 6
        // between two of them counts as 4.
        const int gap = next.box.left - head.clusterRight - (head.sizeClass == SizeClass::Narrow) -
                        (next.sizeClass == SizeClass::Narrow);
        gaps.add(std::clamp(gap, 0, DkGapHistogram::widestGap));
    }
    return gaps;
}

int tenthOf(int peak) { return std::max(1, peak * 10 / 100); }

// Takes out one flank of a peak, from a place next to it as far as the counts fall, give or take a tolerance.
// Returns the tolerance that the walk ended with.
int removeFlank(std::vector<int>& counts, int from, int step, int peak, int tolerance, bool isStrictAtFoot) {
    int current = peak, allowed = tolerance;
    // From a peak of 50 with tolerance 5, the counts 30, 33, 32, 40 lose the first three: 30 is
    // the new low, up to 35 may pass, and 40 ends the walk. A start outside the vector removes
    // nothing.
    for (int i = from; i >= 0 && i < int(counts.size()) && counts[i] <= current + allowed; i += step) {
        if (counts[i] < current) {
            // Below a quarter of the peak even a small rise may be the next peak, so little
            // tolerance is left.
            if (isStrictAtFoot && counts[i] * 100 < peak * 25) tolerance = std::min(tolerance, 2);
            current = counts[i];
            allowed = tolerance;
        } else if (counts[i] == current) {
            // Level stretches use up the allowance. At 2, three more equal counts are cleared and
            // a fourth ends the walk, while a new low renews the allowance.
            --allowed;
        }
        counts[i] = 0;
    }
    return tolerance;
}

// Of equal counts the first wins, thus the narrowest gap; if all are zero the result is 0.
int highest(const std::vector<int>& counts) {
    return int(std::max_element(counts.begin(), counts.end()) - counts.begin());
}

// Wider gaps separate words.
int Dk_GapThreshold(const DkGapHistogram& gaps) {
    constexpr int smoothing = 5, fewestGapSizes = 10, usualWordGap = 22, closePeaks = 7;
    const int top = gaps.top;
    // Too narrow a range to hold two peaks; the result lies above all counted gaps.
    if (top < fewestGapSizes) return top + 1;

    std::vector<int> smooth(top + 1);
    // Each bin sums the counts of itself and the four before it. Ten gaps of 3 fill bins 3 to 7
    // with 10, and since the first maximum wins, the peak is still found at 3.
    for (int i = 0; i < top; ++i)
        for (int k = std::max(i - smoothing + 1, 0); k <= i; ++k) smooth[i] += gaps.counts[k];
    const int total = std::accumulate(smooth.begin(), smooth.end(), 0);

    const int letterGap = highest(smooth), letterPeak = smooth[letterGap];
    // The letter peak and both its flanks must go before the next search, or a bin on its slope
    // would pass for the word gap. The left walk goes on with the tolerance that the right one
    // ended with.
    const int tolerance = removeFlank(smooth, letterGap + 1, 1, letterPeak, tenthOf(letterPeak), true);
    removeFlank(smooth, letterGap - 1, -1, letterPeak, tolerance, false);
    smooth[letterGap] = 0;

    int wordGap = highest(smooth);
    const int wordPeak = smooth[wordGap];
    // The right flank goes too, so that what is summed below lies beyond the word peak.
    removeFlank(smooth, wordGap + 1, 1, wordPeak, tenthOf(wordPeak), false);

    int rest = 0, count = 0, indexSum = 0;
    for (int i = wordGap + 1; i <= top; ++i) {
        rest += smooth[i];
        count += smooth[i] != 0;
        indexSum += smooth[i] != 0 ? i : 0;
    }
    const bool hasWiderGaps = rest * 100 > total * 10 && std::abs(wordGap - letterGap) < closePeaks;
    // The second peak is too close to the letters' own, and over a tenth of all counts lies beyond
    // it, so the mean of the bins left there replaces it. Bins 20 to 23 give (2 + 86) / 4 = 22.
    // The count is not zero here, as the rest is above 0.
    if (hasWiderGaps) wordGap = (count / 2 + indexSum) / count;
    const int base = wordPeak == 0 && !hasWiderGaps ? usualWordGap : letterGap;
    // With a letter gap of 3 and a word gap of 17 the threshold is 9. If no second peak is left,
    // wordGap is 0 and the usual gap of 22 gives 10.
    return (wordGap + base) / 2 - 1;
}

void Dk_MarkCellParity(FragmentGroupRecord& line) {
    markBetweenColumns(line, Dk_RulingCentres(line.stats.boxTopRow, line.stats.baseRow));
}

void Dk_ClassifyClusters(FragmentGroupRecord& line, int third) {
    for (auto place = line.main.begin(); place != line.main.end();)
        place = Dk_ClusterFrom(place, line.main.end(), third);
}

void Dk_MarkWordBreaks(FragmentGroupRecord& line, int third) {
    std::vector<FragmentRecord*> heads;
    for (const auto& fragment : line.main)
        if (fragment->mark == FragmentMark::Head) heads.push_back(fragment.get());
    if (heads.empty()) return;

    const int threshold = Dk_GapThreshold(Dk_GapHistogram(heads, third));
    heads[0]->mark = FragmentMark::WordStart;
    for (size_t i = 1; i < heads.size(); ++i) {
        // The bare gap is compared, without what the histogram takes off for narrow clusters.
        if (heads[i]->box.left - heads[i - 1]->clusterRight > threshold)
            heads[i]->mark = FragmentMark::WordStart;
        else if (heads[i]->sizeClass == SizeClass::Short)
            heads[i]->mark = FragmentMark::ShortHead;
    }
}

void Dk_CollectBreaks(FragmentGroupRecord& line) {
    line.wordStarts.clear();
    bool parity = false;
    for (auto place = line.main.begin(); place != line.main.end(); ++place) {
        // A change of cell parity breaks the line even inside a cluster. The entries are iterators
        // into line.main, so they hold only as long as their fragments stay in the list.
        if ((*place)->mark == FragmentMark::WordStart || (*place)->cellParity != parity)
            line.wordStarts.push_back(place);
        parity = (*place)->cellParity;
    }
}

}

// Each step reads what the one before left: clusters set the heads and their right ends, word
// breaks turn heads into word starts, and the last step collects these together with the parity
// changes.
void DKDecomposer::PostPass() {
    for (FragmentGroupRecord& line : groups.records) {
        const int third = (line.bottomRow - line.topRow) / 3;
        if (plainZone) Dk_MarkCellParity(line);
        Dk_ClassifyClusters(line, third);
        Dk_MarkWordBreaks(line, third);
        Dk_CollectBreaks(line);
    }
}
