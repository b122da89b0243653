/*
 * Builds tables by joining columns of print whose lines stand level with each other. Beginning
 * with the column that has the most lines, TableRows gathers neighbours outward on both sides, and
 * join folds them into that column and marks it as a table. A second round lets the tables take
 * further columns that go on with their rows. Lines are measured at the scale of the large image,
 * boxes at that of the page. The list shrinks with each join, so places in it shift and have to be
 * followed.
 */
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/PrintColumns.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <functional>

namespace {

int rowTolerance(const std::vector<PrintLine>& lines) { return std::max(usualHeight(lines) / 3, 1); }

// How many of the lines stand in one row with a line of the others
int linesInStep(const std::vector<PrintLine>& lines, const std::vector<PrintLine>& others, int shorterOneAtMost) {
    // The tolerance comes from the lines that are counted, so exchanging the two arguments may
    // change the result.
    const int tolerance = rowTolerance(lines);
    // Pieces that share columns are no neighbours in a row, nor are two of which one is more than
    // twice as high. Only the narrower has to keep to the limit, so a long entry beside a short
    // one counts.
    const auto isRow = [&](const PrintLine& a, const PrintLine& b) {
        return std::abs(centreRow(a) - centreRow(b)) <= tolerance && (a.right < b.left || b.right < a.left) &&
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
        // The greater difference is the gap; where neither is positive, the pieces touch or
        // overlap and are no halves. At a usual height of 20 the gap may be 25 at most.
        for (const PrintLine& other : others)
            if (std::abs(centreRow(line) - centreRow(other)) <= tolerance)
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
    // INT_MAX lifts the demand for short entries, so that only standing in step still decides.
    const int entry = hasProof ? INT_MAX : widthOfEntry(usualHeight(lines));
    const int count = int(lines.size()), mostMisses = count > 4 ? std::max(count / 20, 1) : 0;
    return count && 10 * linesInStep(lines, other.lines, entry) >= 8 * count &&
           linesInStep(lines, other.lines, INT_MAX) >= count - mostMisses;
}

// Lines that reach only partly into the range are kept.
std::vector<PrintLine> linesBetween(const std::vector<PrintLine>& lines, int top, int bottom) {
    std::vector<PrintLine> between = lines;
    std::erase_if(between, [&](const PrintLine& line) { return line.bottom < top || line.top > bottom; });
    return between;
}

// A line in step with a row widens that row instead of being added, so a row with several cells
// still counts as one line. The joined column itself stays in the list until the caller erases it.
void join(PrintColumn& table, const PrintColumn& column) {
    table.zones.insert(table.zones.end(), column.zones.begin(), column.zones.end());
    Box_Union(table.box, column.box);
    table.isTable = true;
    table.isText = false;
    const int tolerance = rowTolerance(table.lines);
    for (const PrintLine& line : column.lines) {
        const auto row = std::ranges::find_if(table.lines, [&](const PrintLine& other) {
            return std::abs(centreRow(line) - centreRow(other)) <= tolerance;
        });
        if (row == table.lines.end())
            table.lines.push_back(line);
        else
            Box_Union(*row, line);
    }
    // goesOnWithRows reads where the table begins and ends from its first and last line, so added
    // rows must not stay at the end.
    std::ranges::stable_sort(table.lines, {}, &PrintLine::top);
}

// Full rows of a table look like running text. Text has no short entry beside each of its lines.
bool haveEntries(const std::vector<PrintLine>& rows, const std::vector<PrintLine>& entries) {
    return linesInStep(rows, entries, widthOfEntry(usualHeight(rows))) == int(rows.size());
}

// What stands beside the rows of a table's column
class TableRows {
public:
    // The first column must be an element of the list, as standsBeside tells it from the others by
    // address. It is kept by reference, so the list must not change while this object is in use.
    TableRows(const PrintColumn& firstColumn, const std::vector<PrintColumn>& columns,
              const ColumnGutters& columnGutters)
        : first(firstColumn), gutters(columnGutters) {
        if (first.lines.size() < 2) return;
        takeUntilMisfit(columns, true);
        takeUntilMisfit(columns, false);
    }

    // Those to be joined to the column, by their places; none when most of its rows have nothing beside them
    std::vector<size_t> columns() const {
        if (taken.empty()) return {};
        const Box all = boxAround(cells);
        // Rows above and below all the cells taken are not held against the column. Of 12 rows
        // between, 6 must have an entry beside them; with 5, nothing is joined on either side.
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
        // Boxes that overlap give a negative gap and so go on. The shift brings the gap from the
        // page to the scale of the line heights.
        const int gap = std::max(column.box.left - first.box.right, first.box.left - column.box.right);
        return gap >> Pg_ScaleLevelX(2) <= usualHeight(first.lines);
    }

    // The lines of all columns on one side are pooled, so one column may fill the holes of
    // another.
    bool hasEntriesAtAllRows(const std::vector<PrintColumn>& columns, bool toTheRight) const {
        constexpr size_t enough = 4;
        std::vector<PrintLine> entries;
        for (const PrintColumn& column : columns)
            if (standsBeside(column, toTheRight))
                entries.insert(entries.end(), column.lines.begin(), column.lines.end());
        const Box all = boxAround(entries);
        const std::vector<PrintLine> rows = linesBetween(first.lines, all.top, all.bottom);
        return rows.size() >= enough && haveEntries(rows, entries);
    }

    // Where either column is text, only a gap no wider than a line is high can be bridged. The
    // rows are asked of the new column here; columns() asks them of the first one afterwards.
    bool fits(const PrintColumn& column, bool isBesideText) const {
        return (goesOn(column) || (!column.isText && !isBesideText)) && areRows(column.lines, first, column.isTable) &&
               !gutters.part(column.box, first.box);
    }

    void takeUntilMisfit(const std::vector<PrintColumn>& columns, bool toTheRight) {
        const bool isText = first.isText && !hasEntriesAtAllRows(columns, toTheRight);
        std::vector<size_t> beside;
        for (size_t i = 0; i < columns.size(); i++)
            if (standsBeside(columns[i], toTheRight)) beside.push_back(i);
        std::ranges::stable_sort(beside, {},
                                 [&](size_t i) { return toTheRight ? columns[i].box.left : -columns[i].box.right; });
        for (const size_t i : beside) {
            // The nearest come first, and a misfit ends this side: joining a column behind it
            // would stretch the table's box over the misfit.
            if (!fits(columns[i], isText)) return;
            taken.push_back(i);
            cells.insert(cells.end(), columns[i].lines.begin(), columns[i].lines.end());
        }
    }

    const PrintColumn& first;
    const ColumnGutters& gutters;
    std::vector<size_t> taken;
    std::vector<PrintLine> cells;
};

bool areParted(const PrintColumn& a, const PrintColumn& b) {
    const Box between{.left = std::min(a.box.right, b.box.right) + 1,
                      .top = std::max(a.box.top, b.box.top),
                      .right = std::max(a.box.left, b.box.left) - 1,
                      .bottom = std::min(a.box.bottom, b.box.bottom)};
    // Boxes that end at 200 and begin at 260 have 201 to 259 between them; those that touch or
    // share columns have nothing there that could part them.
    if (between.right < between.left) return false;
    const auto holds = [](const PrintColumn& column, int region) {
        return std::ranges::find(column.zones, region) != column.zones.end();
    };
    return std::ranges::any_of(Obj_Handles({Select::Zone, Select::Picture, Select::VerticalRuling}), [&](int region) {
        return !holds(a, region) && !holds(b, region) && Rect_Intersects(outlineOf(region).box, between);
    });
}

// The lines that stand beside a table are cells of the table's rows.
bool goesOnWithRows(const PrintColumn& column, const PrintColumn& table) {
    // The column may go on above and below the table, as only the lines beside it are tested for
    // rows. The table must have lines, sorted by top.
    const std::vector<PrintLine> beside =
        linesBetween(column.lines, table.lines.front().top, table.lines.back().bottom);
    const bool isText = column.isText && !haveEntries(column.lines, table.lines);
    return !isText && areRows(beside, table, column.isTable) && !areParted(column, table);
}

} // namespace

std::vector<PrintColumn> joinedTables(std::vector<PrintColumn> columns, const ColumnGutters& gutters) {
    std::ranges::stable_sort(columns, std::greater(), [](const PrintColumn& column) { return column.lines.size(); });
    // Erasing a place before the table moves the table down by one, so callers must go on with the
    // returned place.
    const auto take = [&](size_t table, size_t place) {
        join(columns[table], columns[place]);
        columns.erase(columns.begin() + ptrdiff_t(place));
        return place < table ? table - 1 : table;
    };
    for (size_t i = 0; i < columns.size(); i++) {
        std::vector<size_t> parts = TableRows(columns[i], columns, gutters).columns();
        // Taken from the last place to the first, so that each erasure leaves the remaining places
        // valid.
        std::ranges::sort(parts, std::greater());
        for (const size_t part : parts) i = take(i, part);
    }
    for (size_t i = 0; i < columns.size(); i++) {
        for (size_t k = 0; k < columns.size() && columns[i].isTable;) {
            const bool isPart =
                k != i && !gutters.part(columns[k].box, columns[i].box) && goesOnWithRows(columns[k], columns[i]);
            if (isPart) i = take(i, k);
            // The search starts again after each gain, because the added rows and the wider box
            // may admit columns that were refused before.
            k = isPart ? 0 : k + 1;
        }
    }
    return columns;
}
