#include "imaging/bitmap/BitCounts.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PageLevels.h"
#include "pipeline/PassImages.h"
#include "pipeline/RegionMerging.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Lengths on the large image
struct PrintLine {
    int top, bottom, left, right;
    int middle() const { return (top + bottom) / 2; }
    int height() const { return bottom - top + 1; }
    int width() const { return right - left + 1; }
};

int median(std::vector<int> values) {
    if (values.empty()) return 0;
    const auto middle = values.begin() + ptrdiff_t(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

// Names, dates and numbers are hardly longer.
int widthOfEntry(int lineHeight) { return 8 * lineHeight; }
// Columns of text are hardly narrower.
int widthOfColumn(int lineHeight) { return 12 * lineHeight; }

struct PrintColumn {
    int zone;
    std::vector<PrintLine> lines; // from top to bottom
    bool isTable = false;

    int lineHeight() const {
        std::vector<int> heights;
        for (const PrintLine& line : lines) heights.push_back(line.height());
        return median(std::move(heights));
    }

    // Lines are filled up before the next one begins.
    bool isRunningText() const {
        if (lines.size() < 3) return false;
        int widest = 0;
        for (const PrintLine& line : lines) widest = std::max(widest, line.width());
        const auto isFull = [&](const PrintLine& line) { return 5 * line.width() >= 4 * widest; };
        const bool isWide = widest > widthOfColumn(lineHeight());
        return isWide && 5 * std::count_if(lines.begin(), lines.end(), isFull) >= 3 * int(lines.size());
    }
};

// The rows of a zone that hold print, as far as white rows part them
std::vector<PrintLine> linesOf(int zone, const Bitmap& large, const RegionMerger& merger) {
    const PageImageDescriptor& map = Pg_LabelMap();
    const auto& box = outlineOf(zone).box;
    const int columnShift = Pg_ScaleLevelX(1), lastColumn = box.right >> columnShift;
    std::vector<PrintLine> lines;
    bool isInLine = false;
    for (int y = box.top >> Pg_ScaleLevelY(2); y <= box.bottom >> Pg_ScaleLevelY(2); y++) {
        int left = -1, right = -1;
        for (int x = box.left >> columnShift; x <= lastColumn; x++) {
            if (merger.ownerOf(map.plane.wordRow(y / 2)[x]) != zone || !inkInRange(large.row(y), 2 * x, 2 * x + 1))
                continue;
            if (left < 0) left = 2 * x;
            right = 2 * x + 1;
        }
        if (left >= 0) {
            if (!isInLine) lines.push_back({.top = y, .left = left, .right = right});
            PrintLine& line = lines.back();
            line = {line.top, y, std::min(line.left, left), std::max(line.right, right)};
        }
        isInLine = left >= 0;
    }
    return lines;
}

// How many of the lines are one row with a line of the other column. One of the two is a short entry, unless both
// columns are parts of tables already.
int rowsShared(const PrintColumn& column, const PrintColumn& other) {
    const int height = column.lineHeight(), tolerance = std::max(height / 3, 1);
    const bool areTables = column.isTable && other.isTable;
    const auto isRow = [&](const PrintLine& a, const PrintLine& b) {
        return std::abs(a.middle() - b.middle()) <= tolerance && (a.right < b.left || b.right < a.left) &&
               2 * std::min(a.height(), b.height()) >= std::max(a.height(), b.height()) &&
               (areTables || std::min(a.width(), b.width()) <= widthOfEntry(height));
    };
    return int(std::count_if(column.lines.begin(), column.lines.end(), [&](const PrintLine& line) {
        return std::any_of(other.lines.begin(), other.lines.end(),
                           [&](const PrintLine& otherLine) { return isRow(line, otherLine); });
    }));
}

// What stands beside the rows of a table's column
class TableRows {
public:
    TableRows(const PrintColumn& firstColumn, const std::vector<PrintColumn>& columns) : first(firstColumn) {
        if (first.lines.size() < 2) return;
        takeUntilMisfit(columns, true);
        takeUntilMisfit(columns, false);
    }

    // Those to be joined to the column; none when most of its rows have nothing beside them
    std::vector<int> zones() const {
        int top = 32767, bottom = 0;
        for (const PrintLine& cell : cells.lines) {
            top = std::min(top, cell.top);
            bottom = std::max(bottom, cell.bottom);
        }
        const int rows = int(std::count_if(first.lines.begin(), first.lines.end(), [&](const PrintLine& line) {
            return line.bottom >= top && line.top <= bottom;
        }));
        return 2 * rowsShared(first, cells) < rows ? std::vector<int>() : taken;
    }

private:
    bool standsBeside(const PrintColumn& column, bool toTheRight) const {
        const auto &box = outlineOf(column.zone).box, &firstBox = outlineOf(first.zone).box;
        return column.zone != first.zone && box.top <= firstBox.bottom && box.bottom >= firstBox.top &&
               (box.left > firstBox.left) == toTheRight;
    }

    // No gutter is narrower than a line is high: there the lines go on, behind a row of dots for instance.
    bool goesOn(const PrintColumn& column) const {
        const auto &box = outlineOf(column.zone).box, &firstBox = outlineOf(first.zone).box;
        const int gap = std::max(box.left - firstBox.right, firstBox.left - box.right);
        return gap >> Pg_ScaleLevelX(2) <= first.lineHeight();
    }

    bool fits(const PrintColumn& column) const {
        return !column.lines.empty() && (goesOn(column) || (!column.isRunningText() && !first.isRunningText())) &&
               10 * rowsShared(column, first) >= 8 * int(column.lines.size());
    }

    void takeUntilMisfit(const std::vector<PrintColumn>& columns, bool toTheRight) {
        std::vector<const PrintColumn*> beside;
        for (const PrintColumn& column : columns)
            if (standsBeside(column, toTheRight)) beside.push_back(&column);
        std::stable_sort(beside.begin(), beside.end(), [&](const PrintColumn* a, const PrintColumn* b) {
            const auto &boxA = outlineOf(a->zone).box, &boxB = outlineOf(b->zone).box;
            return toTheRight ? boxA.left < boxB.left : boxA.right > boxB.right;
        });
        for (const PrintColumn* column : beside) {
            if (!fits(*column)) return;
            taken.push_back(column->zone);
            cells.lines.insert(cells.lines.end(), column->lines.begin(), column->lines.end());
        }
    }

    const PrintColumn& first;
    std::vector<int> taken;
    PrintColumn cells{};
};

bool isInStep(const PrintColumn& cell, const PrintColumn& other) {
    const int tolerance = std::max(cell.lineHeight() / 3, 1);
    return std::ranges::all_of(cell.lines, [&](const PrintLine& a) {
        return std::ranges::all_of(other.lines, [&](const PrintLine& b) {
            return a.bottom < b.top || b.bottom < a.top || std::abs(a.middle() - b.middle()) <= tolerance;
        });
    });
}

// A ruled table is read row by row, as long as its cells have no lines out of step with those beside them.
void joinCells(int table, const std::vector<PrintColumn>& columns, RegionMerger& merger) {
    const Box& box = outlineOf(table).box;
    std::vector<const PrintColumn*> cells;
    for (const PrintColumn& column : columns) {
        const Box& cell = outlineOf(column.zone).box;
        if (column.zone != table && cell.left >= box.left && cell.right <= box.right && cell.top >= box.top &&
            cell.bottom <= box.bottom)
            cells.push_back(&column);
    }
    for (const PrintColumn* cell : cells)
        for (const PrintColumn* other : cells)
            if (cell != other && !isInStep(*cell, *other)) return;
    for (const PrintColumn* cell : cells) merger.merge(table, cell->zone, outlineOf(table));
}

bool areParted(const Box& a, const Box& b) {
    const Box between{.left = std::min(a.right, b.right) + 1,
                      .top = std::max(a.top, b.top),
                      .right = std::max(a.left, b.left) - 1,
                      .bottom = std::min(a.bottom, b.bottom)};
    if (between.right < between.left) return false;
    for (const int objectClass : {Select::Zone, Select::Picture, Select::VerticalRuling})
        for (const int region : Obj_Handles(objectClass))
            if (Rect_Intersects(outlineOf(region).box, between)) return true;
    return false;
}

// Its lines that stand beside a table are cells of the table's rows.
bool goesOnWithRows(const PrintColumn& column, const PrintColumn& table) {
    PrintColumn beside{column.zone, {}, column.isTable};
    for (const PrintLine& line : column.lines)
        if (line.bottom >= table.lines.front().top && line.top <= table.lines.back().bottom)
            beside.lines.push_back(line);
    return column.zone != table.zone && !beside.lines.empty() && !column.isRunningText() &&
           !areParted(outlineOf(column.zone).box, outlineOf(table.zone).box) &&
           10 * rowsShared(beside, table) >= 8 * int(beside.lines.size());
}

} // namespace

void Pg_JoinTableColumns(RegionMerger& merger, const PassImages& images) {
    std::vector<PrintColumn> columns;
    for (const int zone : Obj_Handles(Select::Zone))
        columns.push_back({zone, linesOf(zone, images.page.large, merger)});
    for (const int zone : Obj_Handles(Select::Zone)) {
        if (!Obj_At(zone) || Obj_At(zone)->type != ObjectType::TextZone) continue;
        joinCells(zone, columns, merger);
        std::erase_if(columns, [](const PrintColumn& column) { return !Obj_At(column.zone); });
    }
    std::stable_sort(columns.begin(), columns.end(),
                     [](const PrintColumn& a, const PrintColumn& b) { return a.lines.size() > b.lines.size(); });
    const auto join = [&](PrintColumn& column, const std::vector<int>& zones) {
        for (const int zone : zones) merger.merge(column.zone, zone);
        column.lines = linesOf(column.zone, images.page.large, merger);
        column.isTable = true;
    };
    const auto isGone = [](const PrintColumn& column) { return !Obj_At(column.zone); };
    for (PrintColumn& column : columns) {
        if (isGone(column)) continue;
        std::vector<PrintColumn> others = columns;
        std::erase_if(others, isGone);
        const std::vector<int> zones = TableRows(column, others).zones();
        if (!zones.empty()) join(column, zones);
    }
    for (PrintColumn& table : columns) {
        for (size_t i = 0; i < columns.size() && table.isTable && !isGone(table);) {
            const bool isPart = !isGone(columns[i]) && goesOnWithRows(columns[i], table);
            if (isPart) join(table, {columns[i].zone});
            i = isPart ? 0 : i + 1;
        }
    }
}
