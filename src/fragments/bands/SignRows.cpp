#include "fragments/bands/LineBands.h"

#include "engine/LayoutRecord.h"
#include "engine/RegionObject.h"

#include <limits>

namespace {

using FragmentTest = std::function<bool(const FragmentRecord&)>;

struct Dashes {
    std::vector<Box> boxes;
    RowRange rows{std::numeric_limits<int>::max(), 0};

    void add(const FragmentRecord& dash) {
        const RowRange own = deskewedRows(dash);
        boxes.push_back(dash.box);
        rows = {std::min(rows.top, own.top), std::max(rows.bottom, own.bottom)};
    }
};

// Typed hyphens have more white between them than the dashes of a ruling, and there are fewer. The dashes of equal
// signs are piled up.
bool areTyped(Dashes& dashes, int letterHeight) {
    constexpr size_t fewest = 8, mostInLine = 132;
    std::vector<Box>& boxes = dashes.boxes;
    if (boxes.size() < fewest || dashes.rows.bottom - dashes.rows.top >= letterHeight) return false;
    std::ranges::sort(boxes, {}, &Box::left);
    size_t piled = 0;
    int white = 0, black = 0;
    for (size_t i = 1; i < boxes.size(); ++i) {
        const int gap = boxes[i].left - boxes[i - 1].right - 1;
        piled += gap < 0;
        white += std::max(gap, 0);
        black += Box_Width(boxes[i]);
    }
    return 5 * piled >= 2 * boxes.size() || (boxes.size() <= mostInLine && 5 * white >= black);
}

void setPlace(FragmentGroupRecord& row, const RowRange& rows) {
    const Box box = row.main.getBoundingBox();
    row.claimTop = row.bandStart = row.topRow = rows.top;
    row.claimBottom = row.bandEnd = row.bottomRow = rows.bottom;
    row.left = box.left;
    row.right = box.right;
    row.stats.isRowOfSigns = true;
}

Dashes signsOf(const DKDecomposer& zone, const FragmentGroupRecord& above, const FragmentTest& isOfRow) {
    Dashes signs;
    for (const OCR::FragmentList* holder : {&zone.mainList, &above.main})
        for (const auto& fragment : *holder)
            if (isOfRow(*fragment)) signs.add(*fragment);
    return signs;
}

void makeRow(DKDecomposer& zone, FragmentGroupRecord& above, const FragmentGroupRecord& below, const RowRange& rows,
             int letterHeight, const FragmentTest& isOfRow) {
    auto& lines = zone.groups.records;
    FragmentGroupRecord& row = *lines.emplace(std::ranges::find(lines, &below, [](const auto& line) { return &line; }));
    for (OCR::FragmentList* holder : {&zone.mainList, &above.main})
        for (auto place = holder->begin(); place != holder->end();)
            place = isOfRow(**place) ? moveFragment(*holder, place, row.main) : std::next(place);
    Frag_SortListByLeft(row.main);
    setPlace(row, rows);
    row.stats.lettersNearSigns = letterHeight;
}

}

void Dk_MakeRowOfSigns(DKDecomposer& zone, FragmentGroupRecord& above, const FragmentGroupRecord& below,
                       int letterHeight, const FragmentTest& isBetween) {
    const auto isDash = [&](const FragmentRecord& fragment) {
        const int width = Box_Width(fragment.box);
        return width >= 2 * Box_Height(fragment.box) && 2 * width <= 3 * letterHeight && isBetween(fragment);
    };
    Dashes dashes = signsOf(zone, above, isDash);
    if (areTyped(dashes, letterHeight)) makeRow(zone, above, below, dashes.rows, letterHeight, isDash);
}

void Dk_MakeSeparator(DKDecomposer& zone, FragmentGroupRecord& above, const FragmentGroupRecord& below,
                      const RowRange& white, int letterHeight) {
    constexpr size_t mostSigns = 5;
    const auto isBetween = [&](const FragmentRecord& fragment) {
        const RowRange rows = deskewedRows(fragment);
        return rows.top >= white.top && rows.bottom <= white.bottom;
    };
    const Dashes signs = signsOf(zone, above, isBetween);
    if (signs.boxes.empty() || signs.boxes.size() > mostSigns || signs.rows.bottom - signs.rows.top >= letterHeight)
        return;

    const int narrowest = Box_Width(std::ranges::min(signs.boxes, {}, Box_Width));
    const int widest = Box_Width(std::ranges::max(signs.boxes, {}, Box_Width));
    const bool areAlike = 2 * widest <= std::min(3 * narrowest + 2, 5 * letterHeight);
    // The strokes of dashes may be half as thick as those of letters.
    const auto isThick = [&](const Box& box) { return 2 * Box_Height(box) >= below.avgRunLength; };

    const auto& lines = zone.groups.records;
    const int left = std::ranges::min(signs.boxes, {}, &Box::left).left;
    const int right = std::ranges::max(signs.boxes, {}, &Box::right).right;
    const int bothMargins = std::ranges::min(lines, {}, &FragmentGroupRecord::left).left +
                            std::ranges::max(lines, {}, &FragmentGroupRecord::right).right;
    const bool isInMiddle = std::abs(left + right - bothMargins) <= 4 * letterHeight;
    if (areAlike && isInMiddle && 5 * (right - left + 1) >= 4 * letterHeight &&
        std::ranges::all_of(signs.boxes, isThick))
        makeRow(zone, above, below, signs.rows, letterHeight, isBetween);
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
    if (place == zone.mainList.end() || std::ranges::count_if(zone.mainList, isWithin) > 1) return;
    const FragmentRecord& dash = **place;
    const int width = Box_Width(dash.box), height = Box_Height(dash.box);
    if (width < 2 * height || width < zone.minLineHeight / 2) return;
    const RowRange rows = deskewedRows(dash);
    FragmentGroupRecord& line = zone.groups.records.emplace_back();
    moveFragment(zone.mainList, place, line.main);
    setPlace(line, rows);
}
