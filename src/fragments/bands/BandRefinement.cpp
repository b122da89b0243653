#include "fragments/FragmentMarks.h"
#include "fragments/bands/LineBands.h"

#include <limits>

namespace {

// Ink of the short fragments in one row.
struct SpeckRow {
    int width = 0, count = 0;
};

constexpr int manySpecks = 10;     // in one row
constexpr int shortRowRun = 4;     // rows beyond the first; shorter stretches are worth a closer look at their ends
constexpr int zoneWideSpecks = 12; // more at the top and at the bottom of a band: the zone is speckled throughout

// Rows first to last are dense. A short stretch grows over rows that thin out, and then loses the row at each end.
RowRange Dk_AdjustRunEnds(RowRange dense, const std::vector<SpeckRow>& rows) {
    if (dense.bottom - dense.top > shortRowRun) return dense;
    int widest = 0;
    for (int row = dense.top; row <= dense.bottom; ++row) widest = std::max(widest, rows[row].width);
    const int floor = widest / 10;
    int length = dense.bottom - dense.top;
    const auto grownEnd = [&](int row, int step) {
        while (rows[row].width > floor && length <= shortRowRun) {
            const int next = row + step;
            if (next < 0 || next >= int(rows.size()) || rows[row].width <= rows[next].width) break;
            row = next;
            ++length;
        }
        return row - step;
    };
    const int top = grownEnd(dense.top, -1);
    return {top, grownEnd(dense.bottom, 1)};
}

void Dk_MarkFragmentsInRows(FragmentGroupRecord& band, RowRange rows) {
    if (commonRows(rows, {band.topRow, band.bottomRow}) > 0) return;
    for (const auto& fragment : band.shortList) {
        const int middle = deskewedMiddle(*fragment);
        if (rows.top <= middle && middle <= rows.bottom) fragment->mark = FragmentMark::Stray;
    }
}

// Marks the short fragments that make up rows of specks beside the line's text.
void Dk_MarkDenseRowRuns(FragmentGroupRecord& band, int minLineHeight) {
    if (band.shortList.empty()) return;
    RowRange all{std::numeric_limits<int>::max(), 0};
    for (const auto& fragment : band.shortList) {
        const RowRange own = deskewedRows(*fragment);
        all = {std::min(all.top, own.top), std::max(all.bottom, own.bottom)};
    }
    std::vector<SpeckRow> rows(all.bottom - all.top + 1);
    for (const auto& fragment : band.shortList) {
        const RowRange own = deskewedRows(*fragment);
        for (int row = own.top; row <= own.bottom; ++row) {
            rows[row - all.top].width += Box_Width(fragment->box);
            ++rows[row - all.top].count;
        }
    }

    const int limit = std::max((band.right - band.left + 1) / 8, minLineHeight); // the foot of a 2 is no row
    const auto isDense = [limit](SpeckRow row) {
        return (row.width > limit && row.count > manySpecks) || row.width > 2 * limit;
    };
    for (int row = 0; row < int(rows.size()); ++row) {
        if (!isDense(rows[row])) continue;
        const int start = row;
        while (row + 1 < int(rows.size()) && isDense(rows[row + 1])) ++row;
        const RowRange dense = Dk_AdjustRunEnds({start, row}, rows);
        Dk_MarkFragmentsInRows(band, {dense.top + all.top, dense.bottom + all.top});
    }
}

// Specks all over a band, above and below its text. Text has dots and accents there too, but fewer than letters.
bool Dk_BandSpansZone(const FragmentGroupRecord& band, int minLineHeight) {
    const int quarter = (band.claimBottom - band.claimTop + 2) / 4;
    int letters = int(band.main.size()), atTop = 0, atBottom = 0;
    for (const auto& fragment : band.shortList) {
        if (fragment->mark == FragmentMark::Stray) continue;
        const int middle = deskewedMiddle(*fragment);
        if (Box_Height(fragment->box) > minLineHeight / 2)
            ++letters; // of small print
        else if (middle < band.claimTop + quarter)
            ++atTop;
        else if (middle > band.claimBottom - quarter)
            ++atBottom;
    }
    return std::min(atTop, atBottom) > std::max(zoneWideSpecks, letters / 2);
}

// More specks than letters, before the short fragments are handed out.
bool isSpeckled(const DKDecomposer& zone) {
    size_t letters = 0, specks = 0;
    for (const FragmentGroupRecord& band : zone.groups.records) letters += band.main.size();
    for (const auto& fragment : zone.mainList) {
        specks += longerSide(fragment->box) < zone.minLineHeight / 3;
        letters += longerSide(fragment->box) > zone.minLineHeight / 2; // of small print
    }
    return specks > letters;
}

// Dots, accents and commas join the line's text.
void Dk_PromoteShortFragments(FragmentGroupRecord& band, int smallestSize) {
    for (auto place = band.shortList.begin(); place != band.shortList.end();) {
        const FragmentRecord& fragment = **place;
        const bool isText = fragment.mark != FragmentMark::Stray && longerSide(fragment.box) >= smallestSize &&
                            Dk_OverlapsMost(claimRows(band), deskewedRows(fragment));
        place = isText ? moveFragment(band.shortList, place, band.main) : std::next(place);
    }
    Frag_SortListByLeft(band.main);
}

// Specks leave the text when they stand alone or low beneath it.
void Dk_DemoteSmallInk(FragmentGroupRecord& band, int speckHeight) {
    constexpr int farAway = 20; // times the speck's width
    const auto isSpeck = [speckHeight](const FragmentRecord& fragment) { return fragment.ink < 2 * speckHeight; };
    const FragmentRecord* previous = nullptr;
    for (auto place = band.main.begin(); place != band.main.end();) {
        const auto next = std::next(place);
        if (next == band.main.end()) break;
        const FragmentRecord& fragment = **place;
        const int reach = farAway * Box_Width(fragment.box);
        const bool hasNeighbour = (previous && fragment.box.left - previous->box.right <= reach) ||
                                  (*next)->box.left - fragment.box.right <= reach;
        if (isSpeck(fragment) && !hasNeighbour) moveFragment(band.main, place, band.shortList);
        previous = &fragment;
        place = next;
    }
    const int lowRow = band.claimBottom - (band.claimBottom - band.claimTop) / 2 / 2;
    for (auto place = band.main.begin(); place != band.main.end();) {
        const bool isLowSpeck = isSpeck(**place) && deskewedRows(**place).bottom >= lowRow;
        place = isLowSpeck ? moveFragment(band.main, place, band.shortList) : std::next(place);
    }
}

void Dk_AssignShortFragments(DKDecomposer& zone) {
    auto& bands = zone.groups.records;
    for (auto place = zone.mainList.begin(); place != zone.mainList.end();) {
        const int middle = deskewedMiddle(**place);
        const auto band = std::find_if(bands.begin(), bands.end(),
                                       [middle](const auto& candidate) { return candidate.claimBottom >= middle; });
        const bool isClaimed =
            Box_Height((*place)->box) < zone.minLineHeight && band != bands.end() && band->claimTop <= middle;
        place = isClaimed ? moveFragment(zone.mainList, place, band->shortList) : std::next(place);
    }
    for (FragmentGroupRecord& band : bands) Frag_SortListByLeft(band.shortList);
}

}

void Dk_RefineBands(DKDecomposer& zone) {
    const bool amongSpecks = isSpeckled(zone);
    Dk_AssignAccents(zone, amongSpecks);
    Dk_AssignShortFragments(zone);
    for (FragmentGroupRecord& band : zone.groups.records) {
        Dk_MarkDenseRowRuns(band, zone.minLineHeight);
        band.spansZone = amongSpecks || Dk_BandSpansZone(band, zone.minLineHeight);
        Dk_PromoteShortFragments(band, band.spansZone ? smallestDot(band, zone) : zone.speckHeight);
        Dk_DemoteSmallInk(band, zone.speckHeight);
    }
}

void Dk_AssignSmallFragments(DKDecomposer& zone) {
    auto& bands = zone.groups.records;
    for (auto place = zone.strokeList.begin(); place != zone.strokeList.end();) {
        const RowRange rows = deskewedRows(**place);
        const auto band = std::find_if(bands.begin(), bands.end(),
                                       [rows](const auto& candidate) { return candidate.claimBottom >= rows.top; });
        bool isClaimed = false;
        if (band != bands.end()) {
            const int quarter = (band->bandEnd - band->bandStart + 1) / 4;
            isClaimed = (rows.top > band->bandStart + quarter && rows.bottom < band->bandEnd - quarter) ||
                        band->claimTop < rows.top;
        }
        place = isClaimed ? moveFragment(zone.strokeList, place, band->strokes) : std::next(place);
    }
    for (FragmentGroupRecord& band : bands) Frag_SortListByLeft(band.strokes);
}
