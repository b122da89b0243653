#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PageLevels.h"
#include "pipeline/PassImages.h"
#include "pipeline/PrintLines.h"
#include "pipeline/RegionMerging.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

// A zone, or some that make up a table
struct PrintColumn {
    std::vector<int> zones;
    Box box; // on the page
    std::vector<PrintLine> lines;
    bool isText = false, isTable = false; // running text
    bool mayBeHalved = true;              // its lines may go on in the next zone
};

// A last line that came apart from its text; alone it would pass for an entry of the table beside it.
bool isLastLineOf(const PrintColumn& text, const PrintColumn& other) {
    if (other.lines.size() != 1 || !text.isText) return false;
    const PrintLine &last = text.lines.back(), &line = other.lines.front();
    const int height = usualHeight(text.lines), gap = line.top - last.bottom;
    if (gap <= 0 || gap > height || 2 * heightOf(line) > 3 * height) return false;
    Box lines;
    for (const PrintLine& each : text.lines) Box_Union(lines, each);
    return line.left >= lines.left - height && line.right <= lines.right + height;
}

void joinLastLines(std::vector<PrintColumn>& columns, RegionMerger& merger) {
    for (size_t i = 0; i < columns.size(); i++) {
        const auto text =
            std::ranges::find_if(columns, [&](const PrintColumn& column) { return isLastLineOf(column, columns[i]); });
        if (text == columns.end()) continue;
        merger.merge(text->zones.front(), columns[i].zones.front());
        Box_Union(text->box, columns[i].box);
        text->lines.push_back(columns[i].lines.front());
        columns.erase(columns.begin() + ptrdiff_t(i--));
    }
}

int rowTolerance(const std::vector<PrintLine>& lines) { return std::max(usualHeight(lines) / 3, 1); }

// How many of the lines stand in one row with a line of the others
int linesInStep(const std::vector<PrintLine>& lines, const std::vector<PrintLine>& others, int shorterOneAtMost) {
    const int tolerance = rowTolerance(lines);
    const auto isRow = [&](const PrintLine& a, const PrintLine& b) {
        return std::abs(middleOf(a) - middleOf(b)) <= tolerance && (a.right < b.left || b.right < a.left) &&
               2 * std::min(heightOf(a), heightOf(b)) >= std::max(heightOf(a), heightOf(b)) &&
               std::min(widthOf(a), widthOf(b)) <= shorterOneAtMost;
    };
    return int(std::ranges::count_if(lines, [&](const PrintLine& line) {
        return std::ranges::any_of(others, [&](const PrintLine& other) { return isRow(line, other); });
    }));
}

// White that runs down from a table through blanks of the text below cuts lines in two. Their halves are as near as
// words, all of them: beside the short last line of a paragraph stands nothing, unless that is another column.
bool areHalvesOfLines(const std::vector<PrintLine>& lines, const std::vector<PrintLine>& others) {
    const int widestBlank = usualHeight(lines) * 5 / 4, tolerance = rowTolerance(lines);
    int halves = 0;
    for (const PrintLine& line : lines) {
        int white = INT_MAX;
        for (const PrintLine& other : others)
            if (std::abs(middleOf(line) - middleOf(other)) <= tolerance)
                white = std::min(white, std::max(line.left - other.right, other.left - line.right));
        if (white == INT_MAX) continue;
        if (white <= 0 || white > widestBlank) return false;
        halves++;
    }
    return halves >= 2;
}

// Rows of a table: nearly all are in step, and most have a short entry on one side. Parts of tables have proved that.
bool areRows(const std::vector<PrintLine>& lines, const PrintColumn& other, bool isPartOfTable) {
    const bool hasProof =
        (isPartOfTable && other.isTable) || (other.mayBeHalved && areHalvesOfLines(lines, other.lines));
    const int entry = hasProof ? INT_MAX : widthOfEntry(usualHeight(lines));
    const int count = int(lines.size()), mostMisses = count > 4 ? std::max(count / 20, 1) : 0;
    return count && 10 * linesInStep(lines, other.lines, entry) >= 8 * count &&
           linesInStep(lines, other.lines, INT_MAX) >= count - mostMisses;
}

std::vector<PrintLine> linesBetween(const std::vector<PrintLine>& lines, int top, int bottom) {
    std::vector<PrintLine> between = lines;
    std::erase_if(between, [&](const PrintLine& line) { return line.bottom < top || line.top > bottom; });
    return between;
}

void join(PrintColumn& table, const PrintColumn& column) {
    table.zones.insert(table.zones.end(), column.zones.begin(), column.zones.end());
    Box_Union(table.box, column.box);
    table.isTable = true;
    table.isText = false;
    const int tolerance = rowTolerance(table.lines);
    for (const PrintLine& line : column.lines) {
        const auto row = std::ranges::find_if(table.lines, [&](const PrintLine& other) {
            return std::abs(middleOf(line) - middleOf(other)) <= tolerance;
        });
        if (row == table.lines.end())
            table.lines.push_back(line);
        else
            Box_Union(*row, line);
    }
    std::ranges::stable_sort(table.lines, {}, &PrintLine::top);
}

// What stands beside the rows of a table's column
class TableRows {
public:
    TableRows(const PrintColumn& firstColumn, const std::vector<PrintColumn>& columns) : first(firstColumn) {
        if (first.lines.size() < 2) return;
        takeUntilMisfit(columns, true);
        takeUntilMisfit(columns, false);
    }

    // Those to be joined to the column, by their places; none when most of its rows have nothing beside them
    std::vector<size_t> columns() const {
        if (taken.empty()) return {};
        Box all;
        for (const PrintLine& cell : cells) Box_Union(all, cell);
        const std::vector<PrintLine> rows = linesBetween(first.lines, all.top, all.bottom);
        const int entry = first.mayBeHalved && areHalvesOfLines(first.lines, cells)
                              ? INT_MAX
                              : widthOfEntry(usualHeight(first.lines));
        const int filled = linesInStep(first.lines, cells, entry);
        return 2 * filled < int(rows.size()) ? std::vector<size_t>() : taken;
    }

private:
    bool standsBeside(const PrintColumn& column, bool toTheRight) const {
        return &column != &first && column.box.top <= first.box.bottom && column.box.bottom >= first.box.top &&
               (column.box.left > first.box.left) == toTheRight;
    }

    // No gutter is narrower than a line is high: there the lines go on, behind a row of dots for instance.
    bool goesOn(const PrintColumn& column) const {
        const int gap = std::max(column.box.left - first.box.right, first.box.left - column.box.right);
        return gap >> Pg_ScaleLevelX(2) <= usualHeight(first.lines);
    }

    // Full rows of a table look like running text. Text has no short entry beside each of its lines.
    bool hasEntriesAtAllRows(const std::vector<PrintColumn>& columns, bool toTheRight) const {
        constexpr size_t enough = 4;
        std::vector<PrintLine> entries;
        for (const PrintColumn& column : columns)
            if (standsBeside(column, toTheRight))
                entries.insert(entries.end(), column.lines.begin(), column.lines.end());
        Box all;
        for (const PrintLine& entry : entries) Box_Union(all, entry);
        const std::vector<PrintLine> rows = linesBetween(first.lines, all.top, all.bottom);
        return rows.size() >= enough && linesInStep(rows, entries, widthOfEntry(usualHeight(rows))) == int(rows.size());
    }

    bool fits(const PrintColumn& column, bool isBesideText) const {
        return (goesOn(column) || (!column.isText && !isBesideText)) && areRows(column.lines, first, column.isTable);
    }

    void takeUntilMisfit(const std::vector<PrintColumn>& columns, bool toTheRight) {
        const bool isText = first.isText && !hasEntriesAtAllRows(columns, toTheRight);
        std::vector<size_t> beside;
        for (size_t i = 0; i < columns.size(); i++)
            if (standsBeside(columns[i], toTheRight)) beside.push_back(i);
        std::ranges::stable_sort(beside, {},
                                 [&](size_t i) { return toTheRight ? columns[i].box.left : -columns[i].box.right; });
        for (const size_t i : beside) {
            if (!fits(columns[i], isText)) return;
            taken.push_back(i);
            cells.insert(cells.end(), columns[i].lines.begin(), columns[i].lines.end());
        }
    }

    const PrintColumn& first;
    std::vector<size_t> taken;
    std::vector<PrintLine> cells;
};

bool areParted(const PrintColumn& a, const PrintColumn& b) {
    const Box between{.left = std::min(a.box.right, b.box.right) + 1,
                      .top = std::max(a.box.top, b.box.top),
                      .right = std::max(a.box.left, b.box.left) - 1,
                      .bottom = std::min(a.box.bottom, b.box.bottom)};
    if (between.right < between.left) return false;
    const auto holds = [](const PrintColumn& column, int region) {
        return std::ranges::find(column.zones, region) != column.zones.end();
    };
    for (const int objectClass : {Select::Zone, Select::Picture, Select::VerticalRuling})
        for (const int region : Obj_Handles(objectClass))
            if (!holds(a, region) && !holds(b, region) && Rect_Intersects(outlineOf(region).box, between)) return true;
    return false;
}

// The lines that stand beside a table are cells of the table's rows.
bool goesOnWithRows(const PrintColumn& column, const PrintColumn& table) {
    const std::vector<PrintLine> beside =
        linesBetween(column.lines, table.lines.front().top, table.lines.back().bottom);
    return !column.isText && areRows(beside, table, column.isTable) && !areParted(column, table);
}

std::vector<PrintColumn> joinedTables(std::vector<PrintColumn> columns) {
    std::ranges::stable_sort(columns, std::greater(), [](const PrintColumn& column) { return column.lines.size(); });
    const auto take = [&](size_t table, size_t place) {
        join(columns[table], columns[place]);
        columns.erase(columns.begin() + ptrdiff_t(place));
        return place < table ? table - 1 : table;
    };
    for (size_t i = 0; i < columns.size(); i++) {
        std::vector<size_t> parts = TableRows(columns[i], columns).columns();
        std::ranges::sort(parts, std::greater());
        for (const size_t part : parts) i = take(i, part);
    }
    for (size_t i = 0; i < columns.size(); i++) {
        for (size_t k = 0; k < columns.size() && columns[i].isTable;) {
            const bool isPart = k != i && goesOnWithRows(columns[k], columns[i]);
            if (isPart) i = take(i, k);
            k = isPart ? 0 : k + 1;
        }
    }
    return columns;
}

struct List {
    Box box;
    std::vector<PrintLine> lines;
};

// The columns of a table, from the left
std::vector<List> columnsOf(const PrintColumn& table, const std::vector<PrintColumn>& zones) {
    std::vector<const PrintColumn*> parts;
    for (const PrintColumn& zone : zones)
        if (std::ranges::find(table.zones, zone.zones.front()) != table.zones.end()) parts.push_back(&zone);
    std::ranges::stable_sort(parts, {}, [](const PrintColumn* part) { return part->box.left; });
    std::vector<List> columns;
    for (const PrintColumn* part : parts) {
        if (columns.empty() || part->box.left > columns.back().box.right) columns.emplace_back();
        Box_Union(columns.back().box, part->box);
        columns.back().lines.insert(columns.back().lines.end(), part->lines.begin(), part->lines.end());
    }
    return columns;
}

// Such as two addresses: a few lines each, with more white between them than any column of a table needs.
bool areBlocksApart(const List& left, const List& right, int lineHeight) {
    constexpr size_t fewestLines = 3, mostLines = 7;
    const int white = (right.box.left - left.box.right) >> Pg_ScaleLevelX(2);
    const auto isBlock = [](const List& list) {
        return list.lines.size() >= fewestLines && list.lines.size() <= mostLines;
    };
    return isBlock(left) && isBlock(right) && white > widthOfEntry(lineHeight);
}

// Columns of words or names that are all alike are read one after the other when they are long, as those of an index,
// or stand far apart.
bool areLists(const PrintColumn& table, const std::vector<PrintColumn>& zones) {
    constexpr size_t fewestLines = 12;
    const std::vector<List> lists = columnsOf(table, zones);
    const int height = usualHeight(table.lines);
    int narrowest = INT_MAX, widest = 0;
    size_t shortest = SIZE_MAX;
    for (const List& list : lists) {
        shortest = std::min(shortest, list.lines.size());
        narrowest = std::min(narrowest, usualWidth(list.lines));
        widest = std::max(widest, usualWidth(list.lines));
    }
    if (lists.size() < 2 || 2 * narrowest <= widthOfEntry(height) || 5 * widest >= 7 * narrowest) return false;
    return shortest >= fewestLines || (lists.size() == 2 && areBlocksApart(lists[0], lists[1], height));
}

// Whether lines that overlap are one row, the middle of one beside the other. Some may be remains of rulings.
bool areInStep(const std::vector<const PrintColumn*>& cells) {
    const auto holdsMiddle = [](const PrintLine& a, const PrintLine& b) {
        return a.top <= middleOf(b) && middleOf(b) <= a.bottom;
    };
    int overlapping = 0, rows = 0;
    for (const PrintColumn* cell : cells)
        for (const PrintColumn* other : cells)
            for (const PrintLine& a : cell->lines)
                for (const PrintLine& b : other->lines) {
                    if (cell == other || a.bottom < b.top || b.bottom < a.top) continue;
                    overlapping++;
                    rows += holdsMiddle(a, b) || holdsMiddle(b, a);
                }
    return 10 * rows >= 9 * overlapping;
}

// A ruled table is read row by row, as long as its cells have no lines out of step with those beside them.
void joinCells(int table, const std::vector<PrintColumn>& columns, RegionMerger& merger) {
    const Box& box = outlineOf(table).box;
    std::vector<const PrintColumn*> cells;
    for (const PrintColumn& column : columns) {
        const Box& cell = column.box;
        if (column.zones.front() != table && cell.left >= box.left && cell.right <= box.right && cell.top >= box.top &&
            cell.bottom <= box.bottom)
            cells.push_back(&column);
    }
    if (std::ranges::count_if(cells, &PrintColumn::isText) > 1 || !areInStep(cells)) return;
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

void stackEntries(std::vector<PrintColumn>& columns) {
    std::ranges::stable_sort(columns, {}, [](const PrintColumn& column) { return column.box.top; });
    for (size_t i = 0; i < columns.size(); i++) {
        const auto column = std::find_if(columns.begin(), columns.begin() + ptrdiff_t(i),
                                         [&](const PrintColumn& above) { return isStackedOn(above, columns[i]); });
        if (column == columns.begin() + ptrdiff_t(i)) continue;
        column->zones.push_back(columns[i].zones.front());
        Box_Union(column->box, columns[i].box);
        column->lines.insert(column->lines.end(), columns[i].lines.begin(), columns[i].lines.end());
        columns.erase(columns.begin() + ptrdiff_t(i--));
    }
}

// Several texts beside each other: what lies between them is a gutter, however narrow.
bool hasTextColumns(const std::vector<PrintColumn>& zones) {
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
    const int edge = height << Pg_ScaleLevelX(2);
    return gap > 0 && gap <= height && std::abs(column.box.left - next.box.left) <= edge &&
           std::abs(column.box.right - next.box.right) <= edge;
}

// A column of text comes in pieces, of which some may be too short to show what they are.
void judgePieces(std::vector<PrintColumn>& zones, const PassImages& images, const RegionMerger& merger) {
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
    const auto isDivided = [&](const PrintColumn* piece) {
        return !piece->isText && hasColumns(piece->zones.front(), piece->lines, images.page.large, merger);
    };
    for (const std::vector<PrintColumn*>& pieces : stacks) {
        std::vector<PrintLine> lines;
        for (const PrintColumn* piece : pieces) lines.insert(lines.end(), piece->lines.begin(), piece->lines.end());
        const auto textPieces = std::ranges::count_if(pieces, &PrintColumn::isText);
        if (3 * textPieces < ptrdiff_t(pieces.size()) || !isRunningText(lines) ||
            std::ranges::any_of(pieces, isDivided))
            continue;
        for (PrintColumn* piece : pieces) piece->isText = true;
    }
}

} // namespace

void Pg_JoinTableColumns(RegionMerger& merger, const PassImages& images) {
    std::vector<PrintColumn> zones;
    for (const int zone : Obj_Handles(Select::Zone)) {
        std::vector<PrintLine> lines = linesOf(zone, images.page.large, merger);
        const bool isText = isRunningText(lines) && !hasColumns(zone, lines, images.page.large, merger);
        zones.push_back({{zone}, outlineOf(zone).box, std::move(lines), isText});
    }
    for (const int zone : Obj_Handles(Select::Zone)) {
        if (!Obj_At(zone) || Obj_At(zone)->type != ObjectType::TextZone) continue;
        joinCells(zone, zones, merger);
        std::erase_if(zones, [](const PrintColumn& column) { return !Obj_At(column.zones.front()); });
    }
    std::erase_if(zones, [](const PrintColumn& column) {
        return column.lines.empty() || Obj_At(column.zones.front())->type == ObjectType::Headline;
    });
    judgePieces(zones, images, merger);
    const bool hasGutters = hasTextColumns(zones);
    for (PrintColumn& zone : zones) zone.mayBeHalved = !hasGutters;
    joinLastLines(zones, merger);
    stackEntries(zones);
    for (const PrintColumn& table : joinedTables(zones)) {
        if (!table.isTable || areLists(table, zones)) continue;
        for (const int zone : table.zones)
            if (zone != table.zones.front()) merger.merge(table.zones.front(), zone);
    }
}
