/*
 * Adds up fragment widths row by row, cuts this profile at its valleys into bands, and hands each
 * tall enough fragment to a band whose claimed rows hold most of it. The search runs twice:
 * against the mean of the profile, then, with the strong bands erased, against the width of a thin
 * digit. Bands that hold two lines are then split, and halves of one line joined. Fragments move
 * between the zone's mainList and the main lists of the bands; what no band takes stays in
 * mainList for the later steps. The bands must stay in order from top to bottom.
 */
#include "fragments/bands/LineBands.h"

#include "fragments/bands/LineGeometry.h"

#include <cmath>
#include <limits>
#include <numeric>

namespace {

using Bands = std::list<FragmentGroupRecord>;

// How much ink lies in each row of some fragments, and the bands that this shows.
class BandFinder {
public:
    // The caller owns the profile and the list of bands. The profile needs an element at endRow
    // itself, which is written as a blank row behind the last one.
    BandFinder(std::vector<int>& rowProfile, Bands& found, int firstRow, int endRow, int shortestBand)
        : profile(rowProfile), bands(found), first(firstRow), end(endRow), minHeight(shortestBand) {}

    // False: no ink of a size that letters have.
    bool Dk_BuildRowProfile(const OCR::FragmentList& fragments, int tallestLine) {
        if (end <= first) return false;
        std::fill(profile.begin() + first, profile.begin() + end + 1, 0);
        for (const auto& fragment : fragments) {
            const int height = Box_Height(fragment->box);
            if (height < minHeight || height > tallestLine) continue;
            const RowRange rows = deskewedRows(*fragment);
            // Only the ends of a box are marked, and the running sum below fills the rows between.
            // A box 20 wide in rows 5 to 8 puts +20 at row 5 and -20 at row 9, which sums to 20 in
            // rows 5 to 8.
            profile[rows.top] += Box_Width(fragment->box);
            profile[rows.bottom + 1] -= Box_Width(fragment->box);
        }
        std::partial_sum(profile.begin() + first, profile.begin() + end, profile.begin() + first);
        // A box that ends in the row before leaves its negative mark here, and valleyBelow reads
        // this row when a band runs to the end.
        profile[end] = 0;
        const int64_t sum = std::accumulate(profile.begin() + first, profile.begin() + end, int64_t(0));
        mean = int(sum / (end - first));
        return sum != 0;
    }

    void findBands() {
        Dk_FindBands(mean, false);
        Dk_EraseBandsAndRescan();
    }

private:
    // A band is a stretch of rows that reach the threshold, widened on both sides down into the valley.
    void Dk_FindBands(int threshold, bool sorted) {
        threshold = std::max(threshold, 1); // else blank rows would join the lines of a sparse zone
        const int limit = end - minHeight;
        int floor = first;
        for (int row = first; row < end;) {
            while (row < end && profile[row] < threshold) ++row;
            // When no further row reaches the threshold, row would be `end`; held back, it still
            // gives valleyAbove a row to start from. If that last row is blank, it is its own
            // valley, lies past the limit and ends the loop.
            row = std::min(row, end - 1);
            const int start = valleyAbove(row, floor, threshold);
            if (start >= limit) break;
            while (row < end && profile[row] >= threshold) ++row;
            const int stop = valleyBelow(row, threshold);
            // The next band must not seek its upper valley above this row, or two bands of one
            // pass could overlap.
            floor = stop;
            if (stop - start >= minHeight) Dk_AddBand(start, stop, sorted);
            if (stop >= limit) break;
            row = stop + 1;
        }
        dropBandsWithCloseStarts();
    }

    // Walks up to the lowest row, the nearest one among equals. The first minHeight rows never end
    // the walk, so a dent inside a letter does not. Beyond them it ends at a row that is no lower,
    // if the valley is deep enough or the profile rises clearly again: with a threshold of 40, a
    // lowest value of 20 or less, or a rise of 10 above it.
    int valleyAbove(int row, int floor, int threshold) const {
        int lowest = profile[row], valley = row;
        for (int i = row - 1; i >= floor; --i) {
            if (profile[i] < lowest) {
                lowest = profile[i];
                valley = i;
            } else if (i < row - minHeight && (lowest <= threshold / 2 || profile[i] - lowest >= threshold / 4)) {
                break;
            }
        }
        return valley;
    }

    int valleyBelow(int row, int threshold) const {
        int lowest = profile[row], valley = row;
        for (int i = row + 1; i < end; ++i) {
            if (profile[i] < lowest) {
                lowest = profile[i];
                valley = i;
            } else if (i > row + minHeight && (lowest < threshold / 2 || profile[i] - lowest > threshold / 4)) {
                break;
            }
        }
        return valley;
    }

    // The first pass meets bands from top to bottom and can append them. The second finds bands
    // between those already listed and must insert each at its place.
    void Dk_AddBand(int start, int stop, bool sorted) {
        auto place = bands.end();
        if (sorted)
            place =
                std::find_if(bands.begin(), bands.end(), [start](const auto& band) { return band.bandStart >= start; });
        const auto band = bands.emplace(place);
        band->bandStart = start;
        band->bandEnd = stop;
    }

    // Of two bands whose starts are at most minHeight apart the lower one stays. With a minHeight
    // of 8, starts at 10, 16 and 22 leave only the band at 22, as each is compared with its
    // neighbour alone.
    void dropBandsWithCloseStarts() {
        for (auto band = bands.begin(); band != bands.end();) {
            const auto next = std::next(band);
            if (next != bands.end() && next->bandStart - band->bandStart <= minHeight) bands.erase(band);
            band = next;
        }
    }

    // Takes the bands found out of the profile, so that weaker lines between them show.
    void Dk_EraseBandsAndRescan() {
        int floor = first;
        for (const FragmentGroupRecord& band : bands) {
            // The flanks go too, or the remains of a strong line would pass for a weak one at the
            // low threshold of the second pass. The floor keeps this walk from going back into
            // rows already erased.
            const int from = footOf(band.bandStart, -1, floor - 1);
            const int to = footOf(band.bandEnd, 1, end);
            floor = to;
            std::fill(profile.begin() + from, profile.begin() + to + 1, 0);
        }
        Dk_FindBands(thinDigit(), true);
    }

    int thinDigit() const { return minHeight / 3; } // the width of a 1, which may be all that a line has

    // Walks from a band's edge downhill, over small rises.
    int footOf(int row, int step, int stop) const {
        int foot = row;
        // Rises smaller than thinDigit are walked over. With a minHeight of 12 that is 4: through
        // the values 30, 12, 14, 9, 15 the foot passes the 14, settles on the 9 and stops at the
        // 15.
        for (int i = row + step; step < 0 ? i > stop : i < stop; i += step) {
            if (profile[i] <= profile[foot])
                foot = i;
            else if (profile[i] - profile[foot] >= thinDigit())
                break;
        }
        return foot;
    }

    std::vector<int>& profile;
    Bands& bands;
    int first, end; // rows; end is not among them
    int minHeight, mean = 0;
};

RowRange rowsOf(const OCR::FragmentList& fragments) {
    // An empty list gives back these extremes, with top far below bottom, so callers must check
    // for it or bear an inverted range.
    RowRange all{std::numeric_limits<int>::max(), 0};
    for (const auto& fragment : fragments) {
        const RowRange rows = deskewedRows(*fragment);
        all = {std::min(all.top, rows.top), std::max(all.bottom, rows.bottom)};
    }
    return all;
}

// Every band claims half its height more on both sides, but no more than half the way to its neighbour.
void setClaimRows(Bands& bands, int endRow) {
    const FragmentGroupRecord* previous = nullptr;
    for (auto band = bands.begin(); band != bands.end(); ++band) {
        const auto next = std::next(band);
        const int half = (band->bandEnd - band->bandStart) / 2;
        // Bands at 100 to 120 and 130 to 150 would each claim 10 rows more, but the middle of the
        // gap is 125, so the upper claim ends and the lower one begins there.
        band->claimTop = std::max(band->bandStart - half, previous ? (previous->bandEnd + band->bandStart) / 2 : 0);
        band->claimBottom =
            std::min(band->bandEnd + half, next == bands.end() ? endRow - 1 : (next->bandStart + band->bandEnd) / 2);
        previous = &*band;
    }
}

// One tall fragment lies wholly above another: the band holds two lines.
bool Dk_BandHasStackedFragments(const FragmentGroupRecord& band, int minHeight) {
    // Short fragments are passed over, since a dot above its letter would look like a line of its
    // own. With no tall fragment the start values make the test fail.
    int highestBottom = std::numeric_limits<int>::max(), lowestTop = 0;
    for (const auto& fragment : band.main) {
        if (Box_Height(fragment->box) < minHeight) continue;
        const RowRange rows = deskewedRows(*fragment);
        highestBottom = std::min(highestBottom, rows.bottom);
        lowestTop = std::max(lowestTop, rows.top);
    }
    return highestBottom < lowestTop;
}

// The bands that show when a band's fragments are looked at alone, if there is more than one.
FragmentGroupList Dk_SplitBand(DKDecomposer& zone, FragmentGroupRecord& band) {
    const RowRange rows = rowsOf(band.main);
    const int endRow = rows.bottom + 2;
    FragmentGroupList parts;
    // The zone's profile serves again as a buffer, which overwrites it; the search over the whole
    // zone must be finished by then.
    BandFinder finder(zone.rowProfile, parts.records, rows.top, endRow, zone.minLineHeight);
    if (!finder.Dk_BuildRowProfile(band.main, zone.maxLineHeight)) return {};
    finder.findBands();
    if (parts.records.size() < 2) return {};
    setClaimRows(parts.records, endRow);
    // Fragments are moved only now, when a split is certain, so each early return leaves the band
    // as it was.
    Dk_AssignTallFragments(band.main, parts, zone.minLineHeight);
    return parts;
}

void Dk_SplitStackedBands(DKDecomposer& zone) {
    Bands& bands = zone.groups.records;
    for (auto band = bands.begin(); band != bands.end();) {
        const auto next = std::next(band);
        if (Dk_BandHasStackedFragments(*band, zone.minLineHeight)) {
            FragmentGroupList parts = Dk_SplitBand(zone, *band);
            if (!parts.records.empty()) {
                // What the parts did not take goes back to the zone before the band is erased, as
                // its list would vanish with it. The parts then stand in the band's place, which
                // keeps the order.
                zone.mainList.splice(zone.mainList.end(), band->main);
                bands.splice(band, parts.records);
                bands.erase(band);
            }
        }
        band = next;
    }
}

// The rings of a per cent sign show as two bands where the line has little else. The letters beside it reach through
// both, so that neither could take them.
void joinHalvesOfLines(DKDecomposer& zone) {
    // These are the tall fragments that no band took, so the first assignment must have been made
    // before.
    std::vector<RowRange> letters;
    for (const auto& fragment : zone.mainList)
        if (Box_Height(fragment->box) >= zone.minLineHeight) letters.push_back(deskewedRows(*fragment));
    Bands& bands = zone.groups.records;
    const size_t count = bands.size();
    for (auto upper = bands.begin(); upper != bands.end(); ++upper) {
        const auto lower = std::next(upper);
        if (letters.empty() || lower == bands.end()) break;
        if (upper->main.empty() || lower->main.empty()) continue;
        const RowRange above = rowsOf(upper->main), below = rowsOf(lower->main);
        // Halves in rows 100 to 112 and 118 to 130 admit letters of up to 60 rows.
        const int mostRows = 2 * (below.bottom - above.top); // upright rulings reach through, too
        const auto through = std::ranges::count_if(letters, [&](RowRange rows) {
            return rows.bottom - rows.top <= mostRows && Dk_OverlapsMost(rows, above) && Dk_OverlapsMost(rows, below);
        });
        // There must be at least as many such letters as fragments in the fuller band, or two true
        // lines with one tall letter through both would be joined.
        if (size_t(through) < std::max(upper->main.size(), lower->main.size())) continue;
        lower->main.splice(lower->main.end(), upper->main);
        lower->bandStart = upper->bandStart;
        lower->claimTop = upper->claimTop;
        bands.erase(upper);
        // The loop then steps past the joined band, so it is not joined with the one below it as
        // well.
        upper = lower;
    }
    // The joined claim now covers the letters that reached through both halves, so they are
    // offered again.
    if (bands.size() < count) Dk_AssignTallFragments(zone.mainList, zone.groups, zone.minLineHeight);
}

}

void Dk_AssignTallFragments(OCR::FragmentList& fragments, FragmentGroupList& bands, int minLineHeight) {
    for (auto place = fragments.begin(); place != fragments.end();) {
        const FragmentRecord& fragment = **place;
        const RowRange rows = deskewedRows(fragment);
        FragmentGroupRecord* taker = nullptr;
        if (Box_Height(fragment.box) >= minLineHeight) {
            for (FragmentGroupRecord& band : bands.records) {
                // Bands further down start lower still, which holds only while the list is in
                // order.
                if (band.claimTop > rows.bottom) break;
                if (band.claimBottom >= rows.top && Dk_OverlapsMost(claimRows(band), rows)) {
                    taker = &band;
                    break;
                }
            }
        }
        place = taker ? moveFragment(fragments, place, taker->main) : std::next(place);
    }
    // Dk_SetBandExtents takes the left and right ends of a line from this order.
    for (FragmentGroupRecord& band : bands.records) Frag_SortListByLeft(band.main);
}

// The order inside the loop matters: the geometry counts rows from topRow to bottomRow, and the
// stroke averages need the geometry. Aligning compares neighbours and has to wait until all bands
// are measured.
void Dk_SetBandExtents(DKDecomposer& zone) {
    for (FragmentGroupRecord& band : zone.groups.records) {
        const auto first = std::find_if(band.main.begin(), band.main.end(), [&zone](const auto& fragment) {
            return Box_Height(fragment->box) >= zone.minLineHeight / 2;
        });
        if (first != band.main.end()) band.left = (*first)->box.left;
        if (!band.main.empty()) band.right = band.main.back()->box.right;
        const RowRange rows = rowsOf(band.main);
        band.topRow = rows.top;
        band.bottomRow = rows.bottom;
        Grp_EstimateLineGeometry(band, zone.minLineHeight);
        Grp_ComputeStrokeAverages(band);
    }
    Grp_AlignLineGeometry(zone.groups);
}

void DKDecomposer::Decompose() {
    if (mainList.empty()) return;
    const Box box = mainList.getBoundingBox();
    // Deskewing moves a fragment down by more the further right it lies, if the tangent is
    // positive. With a bottom of 1000, a rowBase of 0, a tangent of 0.02 and a right edge of 500,
    // endRow is 1000 + 10 + 2 = 1012.
    const int endRow = box.bottom + measures.rowBase + int(std::max(measures.tangent, 0.0) * box.right + 0.5) + 2;
    rowProfile.assign(endRow + 2, 0);
    BandFinder finder(rowProfile, groups.records, box.top, endRow, minLineHeight);
    if (!finder.Dk_BuildRowProfile(mainList, maxLineHeight)) return Dk_MakeLineOfDash(*this);
    finder.findBands();
    if (groups.records.empty()) return;

    setClaimRows(groups.records, endRow);
    Dk_AssignTallFragments(mainList, groups, minLineHeight);
    Dk_SplitStackedBands(*this);
    joinHalvesOfLines(*this);
    Dk_SetBandExtents(*this);
    // Empty bands have inverted rows from rowsOf and must be gone before the later steps compare
    // lines.
    groups.records.remove_if([](const FragmentGroupRecord& band) { return band.main.empty(); });

    Dk_MergeSmallBands(*this);
    Dk_RefineBands(*this);
    Dk_AssignSmallFragments(*this);
}
