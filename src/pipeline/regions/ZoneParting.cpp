#include "pipeline/regions/ZoneParting.h"

#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/ZoneRecord.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/tables/CellGrid.h"
#include "pipeline/tables/PrintedTables.h"
#include "pipeline/text/FixedPitch.h"
#include "pipeline/wholepage/PageLevels.h"

#include <map>

namespace {

Bitmap printOf(const RegionObject& zone, const Box& box, const Bitmap& large) {
    RectList rects = zone.outline.rects;
    for (Box& rect : rects) rect = movedBy(Pg_BoxAtLevel(rect, 2), -box.left, -box.top);
    const Bitmap print = partOf(large, box);
    Bitmap area = blankLike(print);
    Pg_PaintRectList(rects, area, 0, 0, 0, 0);
    return common(print, area);
}

std::vector<Box> textsOf(const RegionObject& zone, const PassImages& images) {
    if (zone.mark == ObjectMark::Inverted || Obj_IsTextType(zone.handle)) return {};
    const Box box = Pg_BoxAtLevel(zone.outline.box, 2);
    const Bitmap print = printOf(zone, box, images.page.large);
    std::vector<Box> parts = textsSideBySide(print);
    for (Box& part : parts) {
        constexpr int rim = 2;
        const Box ink = movedBy(Bm_InkBounds(partOf(print, part)), part.left, part.top);
        part = movedBy(clipped(grownBy(ink, rim), part), box.left, box.top);
    }
    return parts;
}

// It has the role of the whole, and its place among the columns of the page. 0: nothing of the zone lies there.
int newPartOf(const RegionObject& whole, const Box& part) {
    Outline outline{.rects = whole.outline.rects};
    Rect_ClipAll(outline.rects, Pg_BoxOnPage(part));
    if (outline.rects.empty()) return 0;
    const int type = Obj_IsTextType(whole.handle) ? ObjectType::Plain : whole.type;
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                 {.id = ObjectAttribute::Type, .value = type},
                                 {.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles}};
    const int handle = Obj_SetAttrs(Select::NewHandle, entries, &outline);
    RegionObject& object = *Obj_At(handle);
    object.flags = whole.flags;
    if (!whole.layout) return handle;
    object.layout = std::make_shared<LayoutRecord>(*whole.layout);
    object.layout->values.flags &= ~LayoutFlag::Text;
    return handle;
}

void putInTable(int handle, const CellPlace& place, int table) {
    RegionObject& cell = *Obj_At(handle);
    if (!cell.layout) cell.layout = std::make_shared<LayoutRecord>();
    cell.layout->orderLink = table;
    LayoutValues& values = cell.layout->values;
    values.flags |= LayoutFlag::Cell;
    values.startRow = place.firstRow;
    values.endRow = place.lastRow;
    values.startColumn = place.firstColumn;
    values.endColumn = place.lastColumn;
}

// They are read one by one. The first stands for the table.
std::vector<int> zonesOfCells(const RegionObject& whole, const CellGrid& grid, bool isTable) {
    std::vector<int> zones;
    for (const CellPlace& cell : grid.cells)
        if (const int handle = newPartOf(whole, Pg_BoxAtLevel(cell.box, 2))) {
            zones.push_back(handle);
            if (isTable) putInTable(handle, cell, zones[0]);
        }
    if (isTable && !zones.empty()) Obj_At(zones[0])->zone = grid.record();
    return zones;
}

// The table is read as a whole, and its words go to the cells.
void hangCellsOn(int table, const CellGrid& grid) {
    int last = table;
    for (const CellPlace& cell : grid.cells) {
        const Outline outline{.corners = cornersOf(grid.withRulings(cell, Obj_At(table)->outline.box))};
        const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                     {.id = ObjectAttribute::Type, .value = ObjectType::Chained},
                                     {.id = ObjectAttribute::ChainHead, .value = table}};
        const int handle = Obj_SetAttrs(Select::NewHandle, entries, &outline);
        putInTable(handle, cell, table);
        Obj_At(last)->chainNext = handle;
        last = handle;
    }
    Obj_At(table)->zone = grid.record();
}

// Twice the large scale: rows of a table may be hardly further apart than lines.
Bitmap finePrintOf(const RegionObject& zone, const Box& box, const Bitmap& large) {
    Bitmap print = doubled(printOf(zone, box, large));
    if (Pg_ScaleLevelX(2) < 1 || Pg_ScaleLevelX(2) != Pg_ScaleLevelY(2)) return print;
    Bitmap page = partOf(Eng_PageImage(), Pg_BoxOnPage(box, 2));
    for (int scale = Pg_ScaleLevelX(2); scale > 1; scale--) page = halved(page);
    return common(page, print);
}

Box atLargeScale(const Box& fine, const Box& zone) {
    return movedBy({.left = fine.left / 2 - 1,
                    .top = fine.top / 2 - 1,
                    .right = fine.right / 2 + 1,
                    .bottom = fine.bottom / 2 + 1},
                   zone.left, zone.top);
}

// Typewriters and listings line up by blanks what belongs together. Numbers always stand evenly: labels and the text
// around the tables tell.
bool isTyped(const std::vector<PrintedTable>& tables, const Box& zone, const Bitmap& large) {
    std::vector<PrintLine> lines = linesIn(large, zone);
    for (const PrintedTable& table : tables) {
        const Box place = boxAround(table.cells);
        std::erase_if(lines, [&](const PrintLine& line) { return sharedRows(line, place) > 0; });
    }
    for (const PrintedTable& table : tables)
        for (const Box& cell : table.cells)
            if (cell.left == table.cells[0].left) std::ranges::copy(linesIn(large, cell), std::back_inserter(lines));
    return haveFixedPitch(lines);
}

// As on a page of newspaper, where texts stand beside each other and lines may be in step
bool holdsColumnsOfText(const PrintedTable& table, const Bitmap& large) {
    const Box place = boxAround(table.cells);
    std::map<int, int> columns; // from left to right side; headings reach over several
    for (const Box& cell : table.cells) {
        int& right = columns.try_emplace(cell.left, cell.right).first->second;
        right = std::min(right, cell.right);
    }
    return std::ranges::count_if(columns, [&](const auto& column) {
               const auto [left, right] = column;
               return isRunningText(
                   linesIn(large, {.left = left, .top = place.top, .right = right, .bottom = place.bottom}));
           }) > 1;
}

// The tables among the lines of a text, with the text between them
std::vector<int> tablesAndTexts(const RegionObject& whole, const PassImages& images) {
    if (whole.mark == ObjectMark::Inverted || Eng_Page().isPoorPrint) return {};
    const Box box = Pg_BoxAtLevel(whole.outline.box, 2);
    const Bitmap rulings = doubled(partOf(doubled(images.rulings.horizontal), box));
    std::vector<PrintedTable> tables = tablesAmong(finePrintOf(whole, box, images.page.large), rulings);
    for (PrintedTable& table : tables)
        for (Box& cell : table.cells) cell = atLargeScale(cell, box);
    std::erase_if(tables, [&](const PrintedTable& table) { return holdsColumnsOfText(table, images.page.large); });
    size_t count = 2 * tables.size();
    for (const PrintedTable& table : tables) count += table.cells.size();
    if (tables.empty() || Obj_Handles(Select::Any).size() + count >= highestCallerHandle ||
        isTyped(tables, box, images.page.large))
        return {};
    std::vector<int> zones;
    Box rest = box;
    const auto add = [&](const Box& part) {
        const bool hasPrint = part.bottom > part.top && !Bm_IsEmpty(partOf(images.page.large, part));
        const int handle = hasPrint ? newPartOf(whole, part) : 0;
        if (handle) zones.push_back(handle);
        return handle;
    };
    for (const PrintedTable& table : tables) {
        const Box place = boxAround(table.cells);
        rest.bottom = place.top - 1;
        add(rest);
        rest.top = place.bottom + 1;
        rest.bottom = box.bottom;
        const CellGrid grid(table.cells, false);
        if (table.isOutOfStep) {
            std::ranges::copy(zonesOfCells(whole, grid, true), std::back_inserter(zones));
        } else if (const int handle =
                       add({.left = box.left, .top = place.top, .right = box.right, .bottom = place.bottom})) {
            Obj_SetAttr(handle, ObjectAttribute::Type, ObjectType::Text);
            hangCellsOn(handle, grid);
        }
    }
    add(rest);
    return zones;
}

} // namespace

void partZones(const PassImages& images) {
    std::vector<int> order;
    bool hasParts = false;
    for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
        const RegionObject& object = *Obj_At(zone);
        const bool isTable = Obj_IsTextType(zone) && object.mark != ObjectMark::Inverted;
        const RuledTable table = isTable ? ruledTable(images, object.outline.box) : RuledTable{};
        const std::vector<Box> texts = isTable ? std::vector<Box>() : textsOf(object, images);
        const size_t count = table.cells.size() + texts.size();
        std::vector<int> parts;
        if (count && Obj_Handles(Select::Any).size() + count <= highestCallerHandle) {
            if (table.holdsTexts)
                parts = zonesOfCells(object, CellGrid(table.cells), !table.isOfLongTexts);
            else if (isTable)
                hangCellsOn(zone, CellGrid(table.cells));
            for (const Box& text : texts)
                if (const int handle = newPartOf(object, text)) parts.push_back(handle);
        }
        if (!count) parts = tablesAndTexts(object, images);
        if (parts.empty()) {
            order.push_back(zone);
            continue;
        }
        order.insert(order.end(), parts.begin(), parts.end());
        Obj_Delete(zone);
        hasParts = true;
    }
    if (!hasParts) return;
    for (const int picture : Obj_Handles(Select::Picture)) order.push_back(picture);
    for (int place = 0; const int handle : order) Obj_SetAttr(handle, ObjectAttribute::Order, ++place);
}
