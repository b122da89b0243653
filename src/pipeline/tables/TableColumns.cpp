/*
 * Merges zones that are cells or columns of the same table. Pg_JoinTableColumns makes one
 * PrintColumn per zone, first joins cells inside a table's outline, then decides which pieces are
 * running text, and gives texts back their stray last lines. Entries that stand apart are stacked
 * into columns, and joinTables merges what proves to be a table, frame by frame. Merging changes
 * the page's zones at once, while the list of columns is a copy that each step has to keep up to
 * date itself.
 */
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/PrintColumns.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <map>

namespace {

// A last line that came apart from its text; alone it would pass for an entry of the table beside it.
bool isLastLineOf(const PrintColumn& text, const PrintColumn& other) {
    if (other.lines.size() != 1 || !text.isText) return false;
    const PrintLine &last = text.lines.back(), &line = other.lines.front();
    // With a usual height of 20, the line may start 1 to 20 below the text and be up to 30 high.
    const int height = usualHeight(text.lines), gap = line.top - last.bottom;
    if (gap <= 0 || gap > height || 2 * heightOf(line) > 3 * height) return false;
    const Box lines = boxAround(text.lines);
    return line.left >= lines.left - height && line.right <= lines.right + height;
}

void joinLastLines(std::vector<PrintColumn>& columns, RegionMerger& merger) {
    for (size_t i = 0; i < columns.size(); i++) {
        // A column can't be found as its own text: the gap from the bottom of its single line to
        // its top is not above zero.
        const auto text =
            std::ranges::find_if(columns, [&](const PrintColumn& column) { return isLastLineOf(column, columns[i]); });
        if (text == columns.end()) continue;
        // The zones are merged at once, and the text takes over box and line, so that later tests
        // see it with its new end.
        merger.merge(text->zones.front(), columns[i].zones.front());
        Box_Union(text->box, columns[i].box);
        text->lines.push_back(columns[i].lines.front());
        // The next column slides into this place, so the index steps back. At 0 it wraps round,
        // and the loop's increment brings it to 0 again.
        columns.erase(columns.begin() + ptrdiff_t(i--));
    }
}

// A ruled table is read row by row, as long as its cells have no lines out of step with those beside them.
void joinCells(int table, const std::vector<PrintColumn>& columns, RegionMerger& merger) {
    const Box& box = outlineOf(table).box;
    std::vector<const PrintColumn*> cells;
    for (const PrintColumn& column : columns) {
        const Box& cell = column.box;
        // Only zones that lie wholly within the table's box count as its cells.
        if (column.zones.front() != table && cell.left >= box.left && cell.right <= box.right && cell.top >= box.top &&
            cell.bottom <= box.bottom)
            cells.push_back(&column);
    }
    const auto isInStep = [&](const PrintColumn* cell) {
        return std::ranges::all_of(cells, [&](const PrintColumn* other) {
            return other == cell || areInStep(cell->lines, other->lines, usualHeight(cell->lines));
        });
    };
    // All or nothing: one cell out of step with another, or a second running text, leaves every
    // cell as it is.
    if (std::ranges::count_if(cells, &PrintColumn::isText) > 1 || !std::ranges::all_of(cells, isInStep)) return;
    for (const PrintColumn* cell : cells) merger.merge(table, cell->zones.front(), outlineOf(table));
}

// Where rows stand wide apart the entries of a column come in pieces, maybe one by one.
bool isStackedOn(const PrintColumn& column, const PrintColumn& piece) {
    const PrintLine &last = column.lines.back(), &line = piece.lines.front();
    const int height = usualHeight(column.lines), gap = line.top - last.bottom;
    const auto isLong = [&](const PrintLine& each) { return widthOf(each) > widthOfEntry(height); };
    if (std::ranges::any_of(piece.lines, isLong)) return false;
    const bool isAligned = std::abs(line.left - last.left) <= height || std::abs(line.right - last.right) <= height;
    return gap > 0 && gap <= 3 * height && isAligned && !isLong(last) && 2 * heightOf(line) <= 3 * height &&
           3 * heightOf(line) >= 2 * height;
}

// The table ends between them: something beside the column doesn't go on beside the piece.
bool isEndedBefore(const PrintColumn& piece, const PrintColumn& column, const std::vector<PrintColumn>& columns) {
    // Looks for another column of at least two lines that starts no lower than the last entry,
    // reaches down to its centre, and stops before the piece begins.
    const PrintLine& last = column.lines.back();
    return std::ranges::any_of(columns, [&](const PrintColumn& other) {
        return &other != &column && other.lines.size() > 1 && other.lines.front().top <= last.top &&
               other.lines.back().bottom >= centreRow(last) && other.lines.back().bottom < piece.lines.front().top;
    });
}

void stackEntries(std::vector<PrintColumn>& columns) {
    // With the highest first, a column that a piece may continue has already been passed, so only
    // those before it are searched.
    std::ranges::stable_sort(columns, {}, [](const PrintColumn& column) { return column.box.top; });
    for (size_t i = 0; i < columns.size(); i++) {
        const auto column =
            std::find_if(columns.begin(), columns.begin() + ptrdiff_t(i), [&](const PrintColumn& above) {
                return isStackedOn(above, columns[i]) && !isEndedBefore(columns[i], above, columns);
            });
        if (column == columns.begin() + ptrdiff_t(i)) continue;
        // Zones are only noted here, not merged; that waits until joinTables has found a table.
        // The piece has a single zone, since stacking adds only to columns already passed.
        column->zones.push_back(columns[i].zones.front());
        Box_Union(column->box, columns[i].box);
        column->lines.insert(column->lines.end(), columns[i].lines.begin(), columns[i].lines.end());
        columns.erase(columns.begin() + ptrdiff_t(i--));
    }
}

// Several texts beside each other: what lies between them is a gutter, however narrow.
bool hasTextColumns(const std::vector<PrintColumn>& zones) {
    // Each pair counts once, with the left one first. Two texts beside each other make one pair;
    // three in a row make three.
    constexpr int fewestPairs = 3;
    int pairs = 0;
    for (const PrintColumn& left : zones)
        for (const PrintColumn& right : zones)
            pairs += left.isText && right.isText && left.box.right < right.box.left &&
                     left.box.top <= right.box.bottom && right.box.top <= left.box.bottom;
    return pairs >= fewestPairs;
}

// Between the same edges, and no further below than lines are high
bool goesOnBelow(const PrintColumn& column, const PrintColumn& next) {
    const int height = usualHeight(column.lines), gap = next.lines.front().top - column.lines.back().bottom;
    // Boxes are in pixels of the page but lines in those of the large image, so the height is
    // scaled up before edges are compared.
    const int edge = height << Pg_ScaleLevelX(2);
    return gap > 0 && gap <= height && std::abs(column.box.left - next.box.left) <= edge &&
           std::abs(column.box.right - next.box.right) <= edge;
}

// A column of text comes in pieces, of which some may be too short to show what they are.
void judgePieces(std::vector<PrintColumn>& zones, RegionMerger& merger) {
    // Sorted from the top, so that the piece above is already in a stack when the next one looks
    // for it. The stacks hold pointers into zones, which must not be sorted or resized after this.
    std::ranges::stable_sort(zones, {}, [](const PrintColumn& zone) { return zone.box.top; });
    std::vector<std::vector<PrintColumn*>> stacks;
    for (PrintColumn& zone : zones) {
        const auto stack = std::ranges::find_if(
            stacks, [&](const std::vector<PrintColumn*>& pieces) { return goesOnBelow(*pieces.back(), zone); });
        if (stack == stacks.end())
            stacks.push_back({&zone});
        else
            stack->push_back(&zone);
    }
    const auto isDivided = [&](const PrintColumn* piece) { return merger.printOf(piece->zones.front()).hasColumns; };
    for (const std::vector<PrintColumn*>& pieces : stacks) {
        std::vector<PrintLine> lines;
        for (const PrintColumn* piece : pieces) lines.insert(lines.end(), piece->lines.begin(), piece->lines.end());
        const auto textPieces = std::ranges::count_if(pieces, &PrintColumn::isText);
        // At least a third of the pieces must be text by themselves, so 1 of 3 will do but 1 of 4
        // won't. All lines together must read as running text, and no piece may have columns
        // within.
        if (3 * textPieces < ptrdiff_t(pieces.size()) || !isRunningText(lines) ||
            std::ranges::any_of(pieces, isDivided))
            continue;
        for (PrintColumn* piece : pieces) piece->isText = true;
    }
}

void joinTables(const std::vector<PrintColumn>& columns, const ColumnGutters& gutters, RegionMerger& merger) {
    for (const PrintColumn& table : joinedTables(columns, gutters)) {
        // Entries of a table refused here keep their separate zones, even if they were stacked.
        if (!table.isTable || areLists(table, columns)) continue;
        for (const int zone : table.zones)
            if (zone != table.zones.front()) merger.merge(table.zones.front(), zone);
    }
}

} // namespace

void Pg_JoinTableColumns(RegionMerger& merger, const ClosedFrames& frames, const ColumnGutters& gutters) {
    std::vector<PrintColumn> zones;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const ZonePrint& print = merger.printOf(zone);
        zones.push_back({{zone}, outlineOf(zone).box, print.lines, print.isText});
    }
    for (const int zone : Obj_Handles(Select::Zone)) {
        // Zones merged in an earlier round are gone, and their handles give null.
        if (!Obj_At(zone) || Obj_At(zone)->type != ObjectType::TextZone) continue;
        joinCells(zone, zones, merger);
        // Drops columns whose zone was just merged away; the steps below look up the object
        // without testing for null.
        std::erase_if(zones, [](const PrintColumn& column) { return !Obj_At(column.zones.front()); });
    }
    // From here on each column has at least one line, which the later steps need when they take
    // the first or last.
    std::erase_if(zones, [](const PrintColumn& column) {
        return column.lines.empty() || Obj_At(column.zones.front())->type == ObjectType::Headline;
    });
    // Comes before the texts are counted and last lines are joined, as it may turn short pieces
    // into text and both steps go by that.
    judgePieces(zones, merger);
    const bool hasGutters = hasTextColumns(zones);
    for (PrintColumn& zone : zones) zone.mayBeHalved = !hasGutters;
    joinLastLines(zones, merger);
    stackEntries(zones);
    std::map<size_t, std::vector<PrintColumn>> columnsByFrame;
    // Uses the boxes as they are after joining and stacking. Columns in different frames are never
    // offered to each other.
    for (const PrintColumn& zone : zones) columnsByFrame[frames.around(zone.box)].push_back(zone);
    for (const auto& [frame, columns] : columnsByFrame) joinTables(columns, gutters, merger);
}
