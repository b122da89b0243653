#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <iterator>
#include <ranges>

namespace {

using Area = decltype(Outline::box);

const Area& boxOf(int region) { return outlineOf(region).box; }
bool isTable(int region) { return Obj_At(region)->type == ObjectType::TextZone; }
bool isRuling(int region) { return Obj_At(region)->objectClass == Select::HorizontalRuling; }

bool isWithin(const Area& box, const Area& outer, int across, int down) {
    return box.left >= outer.left - across && box.right <= outer.right + across && box.top >= outer.top - down &&
           box.bottom <= outer.bottom + down;
}

// What stands between two level rulings of equal width
class RuledPair {
public:
    enum class Answer { Frame, NoPair, Stop };

    RuledPair(int upperRegion, int lowerRuling)
        : upper(boxOf(upperRegion)), lower(boxOf(lowerRuling)), isGrown(!isRuling(upperRegion)) {
        look(upperRegion, lowerRuling);
    }

    // A region that holds a pair already is grown by the next ruling on easier terms.
    Answer answer() const {
        const bool isFar = lower.top - upper.bottom >= 3 * page.yDpi / 2;
        if (!standSideBySide() && (!isGrown || isFar)) return Answer::Stop;
        if (isBlocked || isCrossed || isBroken()) return Answer::Stop;
        const int width = upper.right - upper.left + 1, between = lower.top - upper.bottom;
        const int wanted = isGrown ? 1 : 2 * width < zonesExtent().width ? 2 : 3;
        if (int(zones.size()) < wanted) return Answer::NoPair;
        const bool isFull = zonesArea * 10 > 7 * int64_t(width) * between;
        return isFull && !isGrown && between >= page.yDpi ? Answer::NoPair : Answer::Frame;
    }
    bool isTable() const { return uprights >= 2; }
    // Texts that stand side by side, each in one zone or in several
    bool holdsTexts(RegionMerger& merger) const {
        constexpr size_t fewestLines = 3;
        const std::vector<PrintColumn> columns = columnsBetween(merger);
        const auto areRows = [](const PrintColumn& left, const PrintColumn& right) {
            return oddsOfRows(left, right, {.isEven = true}) > 0;
        };
        return columns.size() > 1 && std::ranges::adjacent_find(columns, areRows) == columns.end() &&
               std::ranges::all_of(columns, [](const PrintColumn& text) { return text.lines.size() >= fewestLines; });
    }
    Area between() const { return {.left = innerLeft, .top = upper.bottom, .right = innerRight, .bottom = lower.top}; }

private:
    void look(int upperRegion, int lowerRuling) {
        for (const int ruling : Obj_Handles(Select::VerticalRuling)) uprights += stands(boxOf(ruling));
        for (const int zone : Obj_Handles(Select::Zone))
            if (zone != upperRegion) lookAtZone(zone);
        for (const int picture : Obj_Handles(Select::Picture))
            isBlocked |= liesBetween(boxOf(picture)) && crossesSide(boxOf(picture));
        for (const int ruling : Obj_Handles(Select::HorizontalRuling)) {
            const Area& box = boxOf(ruling);
            isCrossed |= ruling != upperRegion && ruling != lowerRuling && box.top > upper.bottom &&
                         box.bottom < lower.top && crossesSide(box);
        }
    }

    void lookAtZone(int zone) {
        const Area& box = boxOf(zone);
        if (!liesBetween(box)) return;
        const bool isFullWidth = box.left <= innerLeft + page.xDpi / 3 && box.right >= innerRight - page.xDpi / 3;
        isBlocked |= isFullWidth || crossesSide(box);
        if (box.left < outerLeft || box.right > outerRight || heightOf(zone) < page.yDpi / 20) return;
        if (box.bottom > lower.top) return;
        zones.push_back(zone);
        zonesArea += Pg_PolygonArea(outlineOf(zone));
    }

    bool standSideBySide() const {
        const auto haveRow = [](const Area& a, const Area& b) {
            return a.right < b.left && a.top <= b.bottom && a.bottom >= b.top;
        };
        return std::ranges::any_of(zones, [&](int a) {
            return std::ranges::any_of(zones, [&](int b) { return haveRow(boxOf(a), boxOf(b)); });
        });
    }

    std::vector<PrintColumn> columnsBetween(RegionMerger& merger) const {
        std::vector<PrintLine> lines;
        for (const int zone : zones) std::ranges::copy(merger.printOf(zone).lines, std::back_inserter(lines));
        std::ranges::stable_sort(lines, {}, &PrintLine::top);
        std::vector<PrintColumn> columns;
        for (const PrintLine& line : lines) {
            auto column = std::ranges::find_if(
                columns, [&](const PrintColumn& above) { return sharedColumns(above.box, line) >= 0; });
            if (column == columns.end()) column = columns.insert(columns.end(), PrintColumn{});
            column->lines.push_back(line);
            Box_Union(column->box, line);
        }
        for (PrintColumn& column : columns) column.lineHeight = usualHeight(column.lines);
        std::ranges::stable_sort(columns, {}, [](const PrintColumn& column) { return column.box.left; });
        return columns;
    }

    // An inch of white between rows
    bool isBroken() const {
        std::vector<int> rows = zones;
        std::ranges::stable_sort(rows, {}, [](int zone) { return boxOf(zone).top; });
        int end = upper.bottom;
        for (const int row : rows) {
            if (boxOf(row).top > end + page.yDpi) return true;
            end = std::max(end, boxOf(row).bottom);
        }
        return false;
    }

    bool liesBetween(const Area& box) const {
        return box.top >= upper.bottom - page.yDpi / 5 && box.bottom <= lower.top + page.yDpi / 5;
    }
    bool crossesSide(const Area& box) const {
        return (box.left < outerLeft && box.right > outerLeft) || (box.left < outerRight && box.right > outerRight);
    }
    bool stands(const Area& box) const {
        return box.left >= outerLeft && box.right <= outerRight && box.right >= innerLeft && box.left <= innerRight &&
               box.top <= upper.bottom + page.yDpi / 5 && box.bottom >= lower.top - page.yDpi / 5;
    }

    const PageGeometry& page = Eng_Page();
    const Area upper, lower;
    const bool isGrown;
    const int outerLeft = std::min(upper.left, lower.left) - page.xDpi / 10,
              outerRight = std::max(upper.right, lower.right) + page.xDpi / 10;
    const int innerLeft = std::max(upper.left, lower.left), innerRight = std::min(upper.right, lower.right);
    int uprights = 0;
    std::vector<int> zones;
    int64_t zonesArea = 0;
    bool isBlocked = false, isCrossed = false;
};

bool mayPair(int upperRegion, int lowerRuling) {
    const PageGeometry& page = Eng_Page();
    const Area &upper = boxOf(upperRegion), &lower = boxOf(lowerRuling);
    const ZonesExtent zones = zonesExtent();
    return std::abs(widthOf(upperRegion) - widthOf(lowerRuling)) <= page.xDpi / 5 &&
           8 * std::abs(lower.left - upper.left) < std::abs(lower.top - upper.top) &&
           int64_t(lower.bottom - upper.bottom) * widthOf(upperRegion) <= 2 * int64_t(zones.width) * zones.height / 3 &&
           lower.top - upper.bottom <= 3 * zones.width / 4;
}

void makeZone(int region, int type) {
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                 {.id = ObjectAttribute::Type, .value = type}};
    Obj_SetAttrs(region, entries);
}

void growFrame(int region, const std::vector<int>& rulings, RegionMerger& merger, const ClosedFrames& frames) {
    for (const int ruling : rulings) {
        if (!Obj_At(ruling) || ruling == region || boxOf(ruling).top <= boxOf(region).bottom) continue;
        if (isRuling(region) && boxOf(ruling).top > boxOf(region).top + 2 * Eng_Page().yDpi) return;
        if (!mayPair(region, ruling)) continue;
        const RuledPair pair(region, ruling);
        const RuledPair::Answer answer = pair.answer();
        if (answer == RuledPair::Answer::Stop) return;
        if (answer == RuledPair::Answer::NoPair) continue;
        if (frames.standIn(pair.between())) return;
        if (isTable(region) && !pair.isTable()) return; // its uprights have ended: the ruling is another table's
        if (!pair.isTable() && pair.holdsTexts(merger)) return;
        const int type = pair.isTable() ? ObjectType::TextZone : ObjectType::Text;
        merger.merge(region, ruling);
        makeZone(region, type);
    }
}

// The upright rulings of a table are part of it. With a single one there are no cells.
void takeUprights(int table, RegionMerger& merger) {
    int uprights = 0;
    for (const int ruling : Obj_Handles(Select::VerticalRuling)) {
        if (!isWithin(boxOf(ruling), boxOf(table), Eng_Page().xDpi / 6, 0)) continue;
        merger.merge(table, ruling, outlineOf(table));
        uprights++;
    }
    if (uprights < 2) Obj_SetAttr(table, ObjectAttribute::Type, ObjectType::Plain);
}

void takeContent(int frame, RegionMerger& merger) {
    for (const int objectClass : {Select::HorizontalRuling, Select::Zone, Select::VerticalRuling})
        for (const int region : Obj_Handles(objectClass))
            if (region != frame && isWithin(boxOf(region), boxOf(frame), Eng_Page().xDpi / 6, Eng_Page().yDpi / 7))
                merger.merge(frame, region);
}

// Where rulings only part the rows, none runs above the first one or below the last. It stands in their columns.
void takeOuterRow(int frame, RegionMerger& merger, const Bitmap& large, bool isFirst) {
    const Box table = Pg_BoxAtLevel(boxOf(frame), 2);
    std::vector<int> zones;
    std::vector<PrintLine> cells, row;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const std::vector<PrintLine>& lines = merger.printOf(zone).lines;
        if (zone == frame || lines.empty() || sharedColumns(boxAround(lines), table) <= 0) continue;
        const int gap = isFirst ? table.top - lines.back().bottom : lines.front().top - table.bottom;
        if (Box_Contains(table, boxAround(lines))) {
            std::ranges::copy(lines, std::back_inserter(cells));
        } else if (gap >= 0 && gap <= 2 * usualHeight(lines)) {
            std::ranges::copy(lines, std::back_inserter(row));
            zones.push_back(zone);
        }
    }
    if (cells.empty()) return;
    const auto [first, last] = std::ranges::minmax(cells, {}, &Box::top);
    const PrintLine nearest = isFirst ? first : last;
    std::erase_if(cells, [&](const PrintLine& cell) { return sharedRows(cell, nearest) <= 0; });
    const auto entriesOf = [&](const std::vector<PrintLine>& lines) {
        std::vector<Box> entries;
        for (const PrintLine& line : lines)
            std::ranges::copy(columnsIn(large, line, 2 * heightOf(nearest) / 3), std::back_inserter(entries));
        return entries;
    };
    const std::vector<Box> columns = entriesOf(cells), entries = entriesOf(row);
    const auto isInColumn = [&](const Box& entry) {
        return std::ranges::count_if(columns, [&](const Box& cell) { return sharedColumns(cell, entry) > 0; }) == 1;
    };
    if (entries.size() > 1 && std::ranges::all_of(entries, isInColumn))
        for (const int zone : zones) merger.merge(frame, zone);
}

} // namespace

void joinGrids(RegionMerger& merger, const ClosedFrames& frames) {
    const int slack = Eng_Page().xDpi / 12;
    for (const Box& grid : frames.grids()) {
        std::vector<int> parts = Obj_Handles({Select::HorizontalRuling, Select::VerticalRuling, Select::Zone});
        std::erase_if(parts, [&](int part) { return !isWithin(boxOf(part), grid, slack, slack); });
        const auto isInGrid = [&](int picture) { return Rect_Intersects(boxOf(picture), grid); };
        if (parts.empty() || std::ranges::any_of(Obj_Handles(Select::Picture), isInGrid)) continue;
        const Outline whole{.corners = cornersOf(clipped(grid, wholeOf(Eng_Page())))};
        for (const int part : parts | std::views::drop(1)) merger.merge(parts.front(), part, whole);
        makeZone(parts.front(), ObjectType::TextZone);
    }
}

void Zone_BuildRuledFrames(RegionMerger& merger, const Bitmap& large, const ClosedFrames& frames) {
    std::vector<int> rulings = Obj_Handles(Select::HorizontalRuling);
    std::erase_if(rulings, [&](int ruling) { return frames.isInField(boxOf(ruling)); });
    for (const int ruling : rulings)
        if (Obj_At(ruling) && isRuling(ruling)) growFrame(ruling, rulings, merger, frames);
    for (const int zone : rulings)
        if (Obj_At(zone) && isTable(zone)) takeUprights(zone, merger);
    for (const int zone : Obj_Handles(Select::Zone))
        if (Obj_At(zone) && Obj_At(zone)->type == ObjectType::Text) {
            for (const bool isFirst : {true, false}) takeOuterRow(zone, merger, large, isFirst);
            takeContent(zone, merger);
        }
}
