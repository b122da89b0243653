/*
 * Turns dashes that belong to no line of print into line records of their own: a row of typed
 * signs between two bands, or the lone dash in a table cell. A row is judged as a whole before
 * anything moves, so a rejected one leaves the lists as they were. Accepted dashes leave the
 * zone's list, and for a row also the band above, and the new record takes its rows from their
 * deskewed rows.
 */
#include "fragments/bands/LineBands.h"

#include "engine/LayoutRecord.h"
#include "engine/RegionObject.h"
#include "imaging/Median.h"

#include <limits>

namespace {

using FragmentTest = std::function<bool(const FragmentRecord&)>;

struct Dashes {
    std::vector<Box> boxes;
    // The top starts at the largest int so that the first dash replaces it.
    RowRange rows{std::numeric_limits<int>::max(), 0};

    void add(const FragmentRecord& dash) {
        const RowRange own = deskewedRows(dash);
        boxes.push_back(dash.box);
        rows = {std::min(rows.top, own.top), std::max(rows.bottom, own.bottom)};
    }
};

// Typed hyphens have more white between them than the dashes of a ruling, and there are fewer. Where a pale ruling was
// printed in dots, few and short ones are left. The dashes of equal signs are piled up.
bool areTyped(Dashes& dashes, int letterHeight) {
    constexpr size_t fewest = 8, mostInLine = 132;
    std::vector<Box>& boxes = dashes.boxes;
    // Dashes that together reach as high as a letter do not form one row.
    if (boxes.size() < fewest || dashes.rows.bottom - dashes.rows.top >= letterHeight) return false;
    if (3 * medianOf(boxes, Box_Width) < letterHeight) return false;
    // The gaps are taken between neighbours in the vector, so it must run from left to right.
    std::ranges::sort(boxes, {}, &Box::left);
    size_t piled = 0;
    int white = 0, black = 0;
    for (size_t i = 1; i < boxes.size(); ++i) {
        const int gap = boxes[i].left - boxes[i - 1].right - 1;
        piled += gap < 0;
        white += std::max(gap, 0);
        black += Box_Width(boxes[i]);
    }
    // Ten dashes 10 wide with gaps of 5 give white 45 and black 90, the first dash not counted,
    // and pass; gaps of 1 give white 9 and fail. Five equal signs give five overlaps in ten boxes,
    // and 25 >= 20 passes whatever the white.
    return 5 * piled >= 2 * boxes.size() || (boxes.size() <= mostInLine && 5 * white >= black && white <= 4 * black);
}

// The fragments must be in the row already, since left and right come from their bounding box.
void setPlace(FragmentGroupRecord& row, const RowRange& rows) {
    const Box box = row.main.getBoundingBox();
    row.claimTop = row.bandStart = row.topRow = rows.top;
    row.claimBottom = row.bandEnd = row.bottomRow = rows.bottom;
    row.left = box.left;
    row.right = box.right;
    row.stats.isRowOfSigns = true;
}

}

void Dk_MakeRowOfSigns(DKDecomposer& zone, FragmentGroupRecord& above, const FragmentGroupRecord& below,
                       int letterHeight, const FragmentTest& isBetween) {
    const auto isDash = [&](const FragmentRecord& fragment) {
        const int width = Box_Width(fragment.box);
        // With letters 20 high, a dash may be up to 30 wide.
        return width >= 2 * Box_Height(fragment.box) && 2 * width <= 3 * letterHeight && isBetween(fragment);
    };
    Dashes dashes;
    for (const OCR::FragmentList* holder : {&zone.mainList, &above.main})
        for (const auto& fragment : *holder)
            if (isDash(*fragment)) dashes.add(*fragment);
    if (!areTyped(dashes, letterHeight)) return;

    auto& lines = zone.groups.records;
    // Inserts before `below`, which is found by its address. The records are a std::list, so
    // `above` and `below` stay valid.
    FragmentGroupRecord& row = *lines.emplace(std::ranges::find(lines, &below, [](const auto& line) { return &line; }));
    for (OCR::FragmentList* holder : {&zone.mainList, &above.main})
        for (auto place = holder->begin(); place != holder->end();)
            place = isDash(**place) ? moveFragment(*holder, place, row.main) : std::next(place);
    // The dashes came from two lists, one after the other.
    Frag_SortListByLeft(row.main);
    setPlace(row, dashes.rows);
}

void Dk_MakeLineOfDash(DKDecomposer& zone) {
    const std::shared_ptr<LayoutRecord>& layout = Obj_At(zone.zone)->layout;
    if (!layout || !(layout->values.flags & LayoutFlag::Cell)) return;
    const Box& cell = Obj_At(zone.zone)->outline.box;
    const int rim = zone.yDpi / 30; // where rulings leave pieces, and commas of the row above
    const auto isWithin = [&](const auto& piece) {
        return piece->box.top >= cell.top + rim && piece->box.bottom <= cell.bottom - rim;
    };
    const auto place = std::ranges::find_if(zone.mainList, isWithin);
    // Goes on only with exactly one piece inside the rim; with two or more, the cell holds
    // something else than a lone dash.
    if (place == zone.mainList.end() || std::ranges::count_if(zone.mainList, isWithin) > 1) return;
    const FragmentRecord& dash = **place;
    const int width = Box_Width(dash.box), height = Box_Height(dash.box);
    if (width < 2 * height || width < zone.minLineHeight / 2) return;
    const RowRange rows = deskewedRows(dash);
    FragmentGroupRecord& line = zone.groups.records.emplace_back();
    moveFragment(zone.mainList, place, line.main);
    setPlace(line, rows);
}
