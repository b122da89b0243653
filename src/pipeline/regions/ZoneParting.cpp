/*
 * Splits ordered zones into cards, texts side by side, tables and table cells, and gives the
 * results the reading places of the zones they replace. Control starts in partZones: cards, if
 * there are any, settle the page at once; otherwise zones are searched for tables, then parted
 * into texts or grown over their neighbours, and partsOf turns the tables into zones. TableRegion
 * carries a copy of a zone, so a trial join leaves the object table alone. Outlines are kept in
 * page coordinates, tables and parts at large scale (level 2), rulings at half of that.
 */
#include "pipeline/regions/ZoneParting.h"

#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/ZoneRecord.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/CellGrid.h"
#include "pipeline/tables/PrintedTables.h"
#include "pipeline/tables/RuledCells.h"
#include "pipeline/text/Cards.h"
#include "pipeline/text/TextsSideBySide.h"
#include "pipeline/text/TypedPrint.h"
#include "pipeline/wholepage/PageLevels.h"

#include <cstdlib>
#include <map>

namespace {

bool isLight(const RegionObject& zone) { return zone.mark == ObjectMark::Inverted; } // on dark ground
// findTables leaves these without tables, and joins in grown refuses them. The later sweep by
// isWithin tests only for light zones, so a numbered zone covered by a joined table is still
// taken.
bool holdsNoTable(const RegionObject& zone) { return isLight(zone) || zone.flags & ObjectFlag::NumberedItems; }

Bitmap printOf(const RegionObject& zone, const Box& box, const Bitmap& large) {
    // The box of a zone may also hold print of its neighbours. The rectangles of the outline are
    // therefore moved into the coordinates of the box and painted as a mask, and only ink under
    // the mask is kept.
    RectList rects = zone.outline.rects;
    for (Box& rect : rects) rect = movedBy(Pg_BoxAtLevel(rect, 2), -box.left, -box.top);
    const Bitmap print = partOf(large, box);
    Bitmap area = blankLike(print);
    Pg_PaintRectList(rects, area);
    return common(print, area);
}

// It has the role of the whole, and its place among the columns of the page, which start with the first part at most.
// 0: nothing of the zone lies there.
int newPartOf(const RegionObject& whole, const Box& part) {
    // The part comes at large scale and is converted before it clips the outline. Only the outline
    // decides here, not the ink: a blank part still gets a handle, which is why partsOf looks for
    // print first.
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
    // The part gets a record of its own, so putInTable can write to it without touching its
    // siblings. The whole does change below, const as it is, because its layout is a shared
    // record: only the first part copies OrderStart and the points, later ones find them cleared.
    object.layout = std::make_shared<LayoutRecord>(*whole.layout);
    object.layout->values.flags &= ~LayoutFlag::Text;
    whole.layout->values.flags &= ~LayoutFlag::OrderStart;
    whole.layout->values.points.clear();
    return handle;
}

// Where rulings run along its sides
Borders bordersOf(const CellPlace& place, const Bitmap& rulings) {
    constexpr int near = 2;
    const Box cell = Pg_BoxAtLevel(place.box, 1);
    // Folds the cell onto one of its sides and widens that line by 2 pixels, so that a ruling
    // slightly off the side still counts. More than half of the positions must hold ink: of 100
    // columns 49 may be blank, but not 50. A strip clipped to nothing counts as not ruled, since 0
    // < 0 fails.
    const auto isRuled = [&](int Box::*side, int Box::*opposite) {
        Box edge = cell;
        edge.*opposite = edge.*side;
        edge = clipped(grownBy(edge, near), wholeOf(rulings));
        const bool isLevel = side == &Box::top || side == &Box::bottom;
        const std::vector<int> ink = isLevel ? Bm_ColumnPixelCounts(rulings, edge) : Bm_RowPixelCounts(rulings, edge);
        return 2 * std::ranges::count(ink, 0) < std::ssize(ink);
    };
    return {.top = isRuled(&Box::top, &Box::bottom),
            .left = isRuled(&Box::left, &Box::right),
            .bottom = isRuled(&Box::bottom, &Box::top),
            .right = isRuled(&Box::right, &Box::left)};
}

void putInTable(int handle, const CellPlace& place, int table, const Bitmap* rulings) {
    RegionObject& cell = *Obj_At(handle);
    if (!cell.layout) cell.layout = std::make_shared<LayoutRecord>();
    // For cells that are zones of their own, the table is the first cell, which thus links to
    // itself.
    cell.layout->orderLink = table;
    if (rulings) cell.layout->borders = bordersOf(place, *rulings);
    LayoutValues& values = cell.layout->values;
    values.flags |= LayoutFlag::Cell;
    // A cell may just have been given a fresh record, so it takes the column index from its table.
    // A table without a layout leaves the cell's value as it is.
    if (const auto& whole = Obj_At(table)->layout) values.columnIndex = whole->values.columnIndex;
    values.startRow = place.firstRow;
    values.endRow = place.lastRow;
    values.startColumn = place.firstColumn;
    values.endColumn = place.lastColumn;
}

// They are read one by one. The first stands for the table.
std::vector<int> zonesOfCells(const RegionObject& whole, const CellGrid& grid, const Bitmap* rulings) {
    std::vector<int> zones;
    for (const CellPlace& cell : grid.cells)
        if (const int handle = newPartOf(whole, Pg_BoxAtLevel(cell.box, 2))) {
            // The handle must be stored before putInTable is called, as zones[0] is the table even
            // for the first cell. Cells outside the outline give 0 and are passed over, so the
            // first cell with a zone takes that role.
            zones.push_back(handle);
            putInTable(handle, cell, zones[0], rulings);
        }
    if (!zones.empty()) Obj_At(zones[0])->zone = grid.record();
    return zones;
}

// The table is read as a whole, and its words go to the cells.
void hangCellsOn(int table, const CellGrid& grid, const Bitmap* rulings) {
    // The table heads a chain through its cells in grid order: each new cell is hung on the one
    // before, the first on the table itself.
    int last = table;
    for (const CellPlace& cell : grid.cells) {
        const Outline outline{.corners = cornersOf(grid.withRulings(cell, Obj_At(table)->outline.box))};
        const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                     {.id = ObjectAttribute::Type, .value = ObjectType::Chained},
                                     {.id = ObjectAttribute::ChainHead, .value = table}};
        const int handle = Obj_SetAttrs(Select::NewHandle, entries, &outline);
        putInTable(handle, cell, table, rulings);
        Obj_At(last)->chainNext = handle;
        last = handle;
    }
    Obj_At(table)->zone = grid.record();
}

// Twice the large scale: rows of a table may be hardly further apart than lines.
Bitmap finePrintOf(const RegionObject& zone, const Box& box, const Bitmap& large) {
    Bitmap print = doubled(printOf(zone, box, large));
    // The page can add detail only where it is finer than the large scale, and halving fits only
    // if both axes differ by the same number of steps. Otherwise the doubled print has to do.
    if (Pg_ScaleLevelX(2) < 1 || Pg_ScaleLevelX(2) != Pg_ScaleLevelY(2)) return print;
    Bitmap page = partOf(Eng_PageImage(), Pg_BoxOnPage(box, 2));
    // Stops one halving short of the large scale. With a level of 3 the page is halved twice and
    // ends at twice the large scale, the size of the doubled print, which then masks out the ink
    // of other zones.
    for (int scale = Pg_ScaleLevelX(2); scale > 1; scale--) page = halved(page);
    return common(page, print);
}

Box atLargeScale(const Box& fine, const Box& zone) {
    // Halves fine coordinates and adds a pixel on each side against rounding. In a zone that
    // starts at 100, fine columns 40 to 163 become 119 to 182.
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
    // Needs at least one table; partsOf returns before this call if there is none. A ruled first
    // table settles that the zone is not typed.
    if (tables[0].isRuled || !areTyped(lines)) return false;
    for (const PrintedTable& table : tables) {
        const Box place = boxAround(table.cells);
        // Takes out all lines level with a table. The loop below then puts back only those in
        // cells that start exactly where the first cell does, which are the labels, and the
        // evenness is judged again on what is left.
        std::erase_if(lines, [&](const PrintLine& line) { return sharedRows(line, place) > 0; });
    }
    for (const PrintedTable& table : tables)
        for (const Box& cell : table.cells)
            if (cell.left == table.cells[0].left) std::ranges::copy(linesIn(large, cell), std::back_inserter(lines));
    return areTyped(lines);
}

// Heads and first columns may have been found as zones of their own.
struct TableRegion {
    // A copy whose outline grows with each join, while its handle stays that of the zone it began
    // with. Its layout still points to the record of the real object.
    RegionObject whole;
    bool isJoined = false;
    std::vector<PrintedTable> tables{};
    std::vector<int> taken{}; // zones that it was joined with
};

// What is left of rulings and charts: long, and thin or in a wide piece, as strokes of large letters are not.
Bitmap strokesOfNoLetter(const Bitmap& print, int largeDpi) {
    // At 150 dpi the long runs are 60 pixels and the blocks 6, measured on print of twice that
    // scale.
    const int longest = 2 * largeDpi / 5, thick = longest / 10;
    // Only ink that holds a whole block survives the opening, such as the stems of large letters.
    // Pieces more than three times as wide as high are bars, so they are cleared from the letters
    // and stay in the print that is searched for long runs.
    Bitmap letters = opened(print, blockElement(thick, thick));
    for (const Box& piece : piecesOf(letters))
        if (Box_Width(piece) > 3 * Box_Height(piece))
            for (int y = piece.top; y <= piece.bottom; y++) Bm_ClearBitRange(letters.row(y), piece.left, piece.right);
    return longRuns(without(print, letters), longest, longest);
}

void findTables(TableRegion& region, const PassImages& images) {
    if (holdsNoTable(region.whole)) return;
    const Box box = Pg_BoxAtLevel(region.whole.outline.box, 2);
    Rulings rulings{.level = doubled(partOf(doubled(images.rulings.horizontal), box))};
    if (region.isJoined || Obj_IsTextType(region.whole.handle))
        rulings.between = boxesOf(images.rulings, region.whole.outline.box);
    // Each cell may need a handle, so a grid with more cells than there are handles is given up
    // and the region keeps no tables.
    if (rulings.between.size() >= highestCallerHandle) return;
    // A ruling pixel covers four fine ones, hence the 3 at the far sides; the zone's corner is
    // then taken off at twice the large scale. Columns 60 to 90 in a zone that starts at 100
    // become 40 to 163.
    for (Box& cell : rulings.between)
        cell = movedBy(
            {.left = 4 * cell.left, .top = 4 * cell.top, .right = 4 * cell.right + 3, .bottom = 4 * cell.bottom + 3},
            -2 * box.left, -2 * box.top);
    Bitmap print = finePrintOf(region.whole, box, images.page.large);
    remove(print, strokesOfNoLetter(print, Eng_Page().xDpi >> Pg_ScaleLevelX(2)));
    // What a worn ruling left beside a text would be a column of it.
    constexpr int worn = 5;
    remove(print, doubled(partOf(doubled(dilatedH(images.rulings.vertical, worn)), box)));
    // The level rulings go out of the print with 3 pixels of rim, so that they do not pass for
    // text. They still reach tablesAmong through the second argument.
    region.tables = tablesAmong(without(print, dilatedV(rulings.level, 3)), rulings);
    for (PrintedTable& table : region.tables)
        for (Box& cell : table.cells) cell = atLargeScale(cell, box);
    for (const int picture : Obj_Handles(Select::Picture)) // the edges of a photo pass for rulings
        std::erase_if(region.tables, [&](const PrintedTable& table) {
            constexpr int most = 2;
            const Box place = Pg_BoxAtLevel(Obj_At(picture)->outline.box, 2);
            // Counts cells that lie between the top and bottom of the picture and share columns
            // with it. Two such cells are tolerated, a third drops the table.
            return std::ranges::count_if(table.cells, [&](const Box& cell) {
                       return place.top < cell.top && cell.bottom < place.bottom && sharedColumns(cell, place) > 0;
                   }) > most;
        });
}

int countColumns(const PrintedTable& table) { return CellGrid(table.cells, table.isRuled).record()->columnCount; }

// What stands side by side and is no row of a table
std::vector<Box> textsOf(const TableRegion& region, const PassImages& images) {
    const RegionObject& zone = region.whole;
    if (Obj_IsTextType(zone.handle)) return {};
    const Box box = Pg_BoxAtLevel(zone.outline.box, 2);
    const Bitmap print = printOf(zone, box, images.page.large);
    std::vector<Box> tables;
    // Only tables of three or more columns are named to textsSideBySide. One of two columns does
    // not keep its halves from being parted as texts.
    for (const PrintedTable& table : region.tables)
        if (countColumns(table) > 2) tables.push_back(movedBy(boxAround(table.cells), -box.left, -box.top));
    std::vector<Box> parts = textsSideBySide(print, tables);
    for (Box& part : parts) {
        constexpr int rim = 2;
        // Trims a part to its ink with a rim of 2, but never beyond the part. If a part starts at
        // 50, its ink at 7 within it and the zone at 300, the result starts at 50 + 7 - 2 + 300 =
        // 355.
        const Box ink = movedBy(Bm_InkBounds(partOf(print, part)), part.left, part.top);
        part = movedBy(clipped(grownBy(ink, rim), part), box.left, box.top);
    }
    return parts;
}

int mostColumns(const TableRegion& region) {
    int most = 0;
    for (const PrintedTable& table : region.tables) most = std::max(most, countColumns(table));
    return most;
}

// Without what stands beside the upper or the lower one, as a second address does
Box spaceBetween(const Box& a, const Box& b) {
    Box space = a;
    Box_Union(space, b);
    // Below zero means that one box stands clear above the other; then only the strip between them
    // is left, as wide as both together. Rows 10 to 40 and 60 to 90 give rows 40 to 60. Boxes that
    // share rows give their whole union.
    if (sharedRows(a, b) < 0) {
        space.top = std::min(a.bottom, b.bottom);
        space.bottom = std::max(a.top, b.top);
    }
    return space;
}

bool covers(const TableRegion& region, const Box& zone) {
    // One rectangle alone must hold the zone; lying across two of them is not enough.
    return std::ranges::any_of(region.whole.outline.rects, [&](const Box& part) { return Box_Contains(part, zone); });
}

// With what lies between them: a row of dashes may be in no zone.
TableRegion joined(const TableRegion& region, const Outline& other, const PassImages& images) {
    // Starts without the taken zones: the caller hands them on only once the join is accepted, so
    // a refused trial leaves the region as it was.
    TableRegion both{region.whole, true};
    const Box& box = region.whole.outline.box;
    if (region.isJoined && covers(region, box) && Box_Contains(box, other.box)) { // found with the other's print
        both.tables = region.tables;
        return both;
    }
    Outline& outline = both.whole.outline;
    outline.rects.insert(outline.rects.end(), other.rects.begin(), other.rects.end());
    // This has to come before the box grows. Afterwards the other box would lie inside it, and the
    // whole union would be added in place of the gap.
    outline.rects.push_back(spaceBetween(outline.box, other.box));
    Box_Union(outline.box, other.box);
    findTables(both, images);
    return both;
}

// Whether a table reaches from the region into the other part, and over no gutter. Ruled ones have their columns.
bool isOneTable(const TableRegion& both, const TableRegion& region, const Box& other, int lineHeight,
                const std::vector<WhiteLane>& gutters) {
    return std::ranges::any_of(both.tables, [&](const PrintedTable& table) {
        const Box place = boxAround(table.cells);
        const auto isParted = [&](const WhiteLane& gutter) {
            const Box white = Pg_BoxAtLevel(gutter.box, 2);
            // A gutter parts the table only if it lies strictly inside its width and runs beside
            // it for more than a line.
            return place.left < white.left && white.right < place.right && sharedRows(white, place) > lineHeight;
        };
        return std::ranges::none_of(gutters, isParted) &&
               2 * std::min(sharedRows(other, place), sharedColumns(other, place)) > lineHeight &&
               std::ranges::any_of(region.tables, [&](const PrintedTable& part) {
                   const Box before = boxAround(part.cells);
                   // A table of the region must live on in the joined one. It may not lose its
                   // rulings or fall out of step by the join, and a ruled one may widen by two
                   // line heights at most.
                   return Box_Contains(grownBy(place, lineHeight), before) && part.isRuled <= table.isRuled &&
                          part.isOutOfStep >= table.isOutOfStep &&
                          (!table.isRuled || Box_Width(place) <= Box_Width(before) + 2 * lineHeight);
               });
    });
}

// Side by side, as wide as each other and with as many columns
bool areLists(const TableRegion& region, const TableRegion& other, int lineHeight) {
    const Box here = Pg_BoxAtLevel(region.whole.outline.box, 2), there = Pg_BoxAtLevel(other.whole.outline.box, 2);
    const int columns = mostColumns(region);
    // Such neighbours are kept apart by grown, though their rows would line up as one wider table.
    return columns > 1 && columns == mostColumns(other) && sharedColumns(here, there) < 0 &&
           std::abs(Box_Width(here) - Box_Width(there)) <= lineHeight;
}

bool areNear(const Box& table, const Box& other, int lineHeight) {
    // Either one above the other, sharing over four fifths of the narrower width with a gap below
    // two lines, or side by side, sharing over four fifths of the lesser height. Widths of 500 and
    // 200 need more than 160 shared columns. Side by side the distance has no limit here; gutters
    // are left to isOneTable.
    return (5 * sharedColumns(table, other) > 4 * std::min(Box_Width(table), Box_Width(other)) &&
            sharedRows(table, other) > -2 * lineHeight) ||
           5 * sharedRows(table, other) > 4 * std::min(Box_Height(table), Box_Height(other));
}

bool areOver(const Box& a, const Box& b) { return sharedRows(a, b) > 0 && sharedColumns(a, b) > 0; }

using TableRegions = std::map<int, TableRegion>; // by their zones

// With the zones around that belong to its table: they are taken from the list, with all that they had taken.
TableRegion grown(TableRegion region, std::vector<int>& zones, const TableRegions& regions, const PassImages& images,
                  const ClosedFrames& frames, int lineHeight) {
    constexpr size_t mostZones = 40; // more are rows of specks
    if (zones.size() > mostZones) return region;
    const int self = region.whole.handle;
    const auto joins = [&](int zone) {
        const TableRegion& other = regions.at(zone);
        const Box box = Pg_BoxAtLevel(other.whole.outline.box, 2);
        const auto isNear = [&](const PrintedTable& table) { return areNear(boxAround(table.cells), box, lineHeight); };
        if (zone == self || holdsNoTable(other.whole) || std::ranges::none_of(region.tables, isNear)) return false;
        const Box &here = region.whole.outline.box, &there = other.whole.outline.box;
        // Zones join only if both lie in the same closed frame or both in none.
        if (frames.around(here) != frames.around(there)) return false;
        // Between level rulings stand whole rows: what is beside them belongs to none.
        const bool isRuled = Obj_IsTextType(zone) || Obj_IsTextType(self);
        if (isRuled && sharedColumns(here, there) <= 0) return false;
        // A neighbour without tables is refused if it is running text, and one with tables if its
        // first is ruled. A ruled table can thus take in unruled zones, but is not taken itself.
        if (other.tables.empty() ? isRunningText(linesIn(images.page.large, box)) : other.tables[0].isRuled)
            return false;
        if (areLists(region, other, lineHeight)) return false;
        const Box all = boxAround({here, there});
        const auto isCut = [&](int third) { // a text beside them that the table would take a part of
            const Box& text = Obj_At(third)->outline.box;
            return areOver(all, text) && !Box_Contains(all, text) && !areOver(here, text) && !areOver(there, text);
        };
        if (std::ranges::any_of(zones, isCut)) return false;
        TableRegion both = joined(region, other.whole.outline, images);
        if (!isOneTable(both, region, box, lineHeight, images.gutters)) return false;
        // A join that loses columns against either side has blurred them, so it is refused.
        // Nothing of the region has been changed up to here.
        if (mostColumns(both) < std::max(mostColumns(region), mostColumns(other))) return false;
        both.taken = std::move(region.taken);
        std::ranges::copy(other.taken, std::back_inserter(both.taken));
        both.taken.push_back(zone);
        region = std::move(both);
        return true;
    };
    // Counts refusals in a row across sweeps. If C of A to E is taken, 4 are left; D and E, then A
    // and B of the next sweep are refused, and D and E are skipped without another costly trial.
    // The counters are captured by reference, so copies of the predicate share them.
    size_t left = zones.size(), refused = 0; // since the region took one: these would be refused again
    const auto isTaken = [&](int zone) {
        if (refused == left || !joins(zone)) {
            refused += refused < left;
            return false;
        }
        refused = 0;
        left--;
        return true;
    };
    while (std::erase_if(zones, isTaken)) continue;
    // What a joined region now covers goes with it untested, as its print is already part of the
    // table. Light zones stay in the list and remain objects of their own.
    const auto isWithin = [&](int other) {
        const RegionObject& object = *Obj_At(other);
        return other != self && !isLight(object) && covers(region, object.outline.box);
    };
    if (!region.isJoined) return region;
    std::ranges::copy_if(zones, std::back_inserter(region.taken), isWithin);
    std::erase_if(zones, isWithin);
    return region;
}

// The tables with the text between them. None where there is no table.
std::vector<int> partsOf(const TableRegion& region, const PassImages& images) {
    const Box box = Pg_BoxAtLevel(region.whole.outline.box, 2);
    // Each table may need a zone for the text above it and one for itself, besides its cells, and
    // one more follows for the text after the last. A single table of 6 cells counts 8 and needs 9
    // at most, so the test below refuses equality too.
    size_t count = 2 * region.tables.size();
    for (const PrintedTable& table : region.tables) count += table.cells.size();
    if (region.tables.empty() || Obj_Handles(Select::Any).size() + count >= highestCallerHandle) return {};
    if (isTyped(region.tables, box, images.page.large)) return {};
    std::vector<int> zones;
    Box rest = box;
    const auto add = [&](const Box& part) {
        // An empty or reversed strip gives no zone, which lets the loop pass any rest it has, even
        // that between tables side by side.
        const bool hasPrint = part.bottom > part.top && !Bm_IsEmpty(partOf(images.page.large, part));
        const int handle = hasPrint ? newPartOf(region.whole, part) : 0;
        if (handle) zones.push_back(handle);
        return handle;
    };
    for (const PrintedTable& table : region.tables) {
        const Box found = boxAround(table.cells);
        Box place = found;
        const auto isBeside = [&](const PrintedTable& other) {
            return &other != &table && 2 * sharedRows(boxAround(other.cells), place) > Box_Height(place);
        };
        // For a table in rows 100 to 199 the text above ends at 99 and the rest goes on at 200. A
        // second table beside it that also starts at 100 then gives a rest from 200 to 99, which
        // add passes over.
        rest.bottom = place.top - 1;
        add(rest);
        rest.top = place.bottom + 1;
        rest.bottom = box.bottom;
        // A table with no other beside it takes the full width of the zone, so that print at its
        // sides is not lost between the parts. Beside means sharing more than half of its height.
        if (std::ranges::none_of(region.tables, isBeside)) {
            place.left = box.left;
            place.right = box.right;
        }
        std::vector<Box> cells = table.cells;
        if (!table.isRuled) // The letters closest to a ruling at its side were left out while columns were found.
            for (Box& cell : cells) {
                if (cell.left == found.left) cell.left = place.left;
                if (cell.right == found.right) cell.right = place.right;
            }
        const CellGrid grid(cells, table.isRuled);
        const Bitmap* rulings = table.isRuled ? &images.rulings.ink : nullptr;
        // Cells out of step become zones of their own; otherwise one zone holds the table and the
        // cells are chained to it.
        if (table.isOutOfStep) {
            std::ranges::copy(zonesOfCells(region.whole, grid, rulings), std::back_inserter(zones));
        } else if (const int handle = add(place)) {
            Obj_SetAttr(handle, ObjectAttribute::Type, ObjectType::Text);
            // newPartOf has cleared this flag in the copied record, so the table has to get it
            // back.
            if (const auto& layout = Obj_At(handle)->layout) layout->values.flags |= LayoutFlag::Text;
            hangCellsOn(handle, grid, rulings);
        }
    }
    add(rest);
    return zones;
}

// Worn and leaning rulings leave some ink beside them.
Bitmap withoutRims(const PassImages& images) {
    constexpr int worn = 5;
    const RulingMasks& rulings = images.rulings;
    Bitmap print = without(images.page.large, doubled(dilatedH(rulings.vertical, worn)));
    // Ink clear of all rims serves as seed and grows back along vertical runs through print that
    // lacks only the level rulings themselves. Letters that touch a rim become whole again, while
    // rim ink with no letter attached stays out.
    const Bitmap betweenRims = without(print, doubled(dilatedV(rulings.horizontal, worn)));
    remove(print, doubled(rulings.horizontal));
    return connectedTo(betweenRims, print, FillMode::VerticalRuns); // letters may reach into a rim
}

void setOrder(std::vector<int> order) {
    for (const int picture : Obj_Handles(Select::Picture)) order.push_back(picture);
    // Places start at 1, and pictures follow all zones: three zones and a picture get 1, 2, 3 and
    // 4.
    for (int place = 0; const int handle : order) Obj_SetAttr(handle, ObjectAttribute::Order, ++place);
}

// However their lines were joined, also with what stands above or below them
void replaceByCards(const std::vector<int>& zones, const std::vector<Box>& cards, const Box& page) {
    const Box rows = boxAround(cards);
    Box above = page, below = page;
    above.bottom = rows.top - 1;
    below.top = rows.bottom + 1;
    std::vector<int> order, rest, taken;
    for (const int zone : zones) {
        // Zones clear of the rows of the cards keep their order: those before the first one taken
        // go ahead of the cards, later ones behind.
        if (sharedRows(Obj_At(zone)->outline.box, Pg_BoxOnPage(rows)) < 0) {
            (taken.empty() ? order : rest).push_back(zone);
            continue;
        }
        if (const int part = newPartOf(*Obj_At(zone), above)) order.push_back(part);
        if (const int part = newPartOf(*Obj_At(zone), below)) rest.push_back(part);
        taken.push_back(zone);
    }
    // At least one zone has been taken, because partZones keeps only cards that touch a zone. The
    // copy lends its attributes to all cards, while each card brings its own outline and so
    // gathers its print from whatever zones held it.
    RegionObject sheet = *Obj_At(taken[0]);
    sheet.type = ObjectType::Plain;
    for (const Box& card : cards) {
        sheet.outline.rects = {Pg_BoxOnPage(card)};
        order.push_back(newPartOf(sheet, card));
    }
    std::ranges::copy(rest, std::back_inserter(order));
    // Deleted only now, since newPartOf still asks for the type behind the handle that the sheet
    // was copied from.
    for (const int zone : taken) Obj_Delete(zone);
    setOrder(std::move(order));
}

} // namespace

void partZones(const PassImages& images) {
    const std::vector<int> zones = Obj_Handles(Select::ZonesInOrder);
    const int lineHeight = heightOfWords(images.page.large);
    // Dark refers to the print, not the ground: cards are looked for only if there are zones and
    // none of them is light.
    const bool isDark = !zones.empty() && std::ranges::none_of(zones, [](int zone) { return isLight(*Obj_At(zone)); });
    std::vector<Box> cards = isDark ? cardsOn(withoutRims(images), lineHeight) : std::vector<Box>();
    std::erase_if(cards, [&](const Box& card) { // pictures
        return std::ranges::none_of(
            zones, [&](int zone) { return Rect_Intersects(Obj_At(zone)->outline.box, Pg_BoxOnPage(card)); });
    });
    if (!cards.empty()) return replaceByCards(zones, cards, wholeOf(images.page.large));
    const ClosedFrames frames(images.rulings, images.captionSides);
    std::vector<int> whole = zones; // neither parted nor taken by a table
    const auto isWhole = [&](int zone) { return std::ranges::find(whole, zone) != whole.end(); };
    std::map<int, std::vector<int>> parts;
    TableRegions regions;
    // All regions must be filled before the next loop, as grown looks up the tables of any other
    // zone in the list.
    for (const int zone : zones) findTables(regions[zone] = {*Obj_At(zone)}, images);
    for (const int zone : zones) {
        TableRegion& region = regions[zone];
        if (!isWhole(zone) || isLight(region.whole)) continue;
        const std::vector<Box> texts = textsOf(region, images);
        // A grown region stays in the list under its own handle, while the zones it took leave it
        // and are skipped when their turn comes.
        if (texts.empty()) region = grown(region, whole, regions, images, frames, lineHeight);
        if (texts.empty() || Obj_Handles(Select::Any).size() + texts.size() > highestCallerHandle) continue;
        for (const Box& text : texts)
            if (const int handle = newPartOf(region.whole, text)) {
                // The part is searched for tables afresh, now without the print beside it. Its
                // handle is dropped if tables split it further, otherwise it is the part itself.
                TableRegion part{*Obj_At(handle)};
                findTables(part, images);
                std::vector<int> found = partsOf(part, images);
                if (found.empty())
                    found.push_back(handle);
                else
                    Obj_Delete(handle);
                std::ranges::copy(found, std::back_inserter(parts[zone]));
            }
        std::erase(whole, zone);
    }
    for (const auto& [zone, region] : regions) {
        if (!isWhole(zone)) continue;
        const std::vector<int> found = partsOf(region, images);
        if (found.empty()) {
            // No parts were made of the joined table, so the zones it had taken return to the list
            // and are kept instead of deleted.
            std::ranges::copy(region.taken, std::back_inserter(whole));
            continue;
        }
        std::erase(whole, zone);
        std::vector<int> table = region.taken; // read where the first of its zones was
        table.push_back(zone);
        parts[*std::ranges::find_first_of(zones, table)] = found;
    }
    // Nothing was parted or taken for good, so the order the zones came with stands.
    if (whole.size() == zones.size()) return;
    for (const int zone : whole) // on dark ground within a table, which is new
        if (isLight(*Obj_At(zone))) Obj_SetAttr(zone, ObjectAttribute::Stacking, highestCallerHandle);
    std::vector<int> order;
    for (const int zone : zones) {
        if (isWhole(zone))
            order.push_back(zone);
        else
            Obj_Delete(zone);
        // Parts step in where their zone stood: if zone 7 of 4, 7, 9 fell into 12 and 13, the
        // order is 4, 12, 13, 9. For a zone that was only taken the list is empty.
        order.insert(order.end(), parts[zone].begin(), parts[zone].end());
    }
    setOrder(std::move(order));
}
