/*
 * Derives a grid of rows and columns from loose cell boxes. Left and top edges that nearly agree
 * are gathered into line starts, and each cell is then placed by looking its edges up among them,
 * so the starts must exist before the cells are placed. The same starts later give the bounds of
 * the zone record and the edges to which a cell is widened.
 */
#include "pipeline/tables/CellGrid.h"

#include "engine/PageGeometry.h"
#include "engine/ZoneRecord.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// Index of the last start at or before the edge, or 0 if there is none: with starts 0, 100 and
// 200, edge 150 gives 1.
int lineAt(const std::vector<int>& starts, int edge) {
    return std::max(int(std::ranges::upper_bound(starts, edge) - starts.begin()) - 1, 0);
}

}

CellGrid::CellGrid(const std::vector<Box>& onLargeImage, bool isRuled) : slack(Eng_Page().xDpi / 20) {
    for (const Box& box : onLargeImage) cells.push_back({Pg_BoxOnPage(box)});
    columns = startsOf(&Box::left);
    rows = startsOf(&Box::top);
    for (CellPlace& cell : cells) {
        cell.firstRow = lineAt(rows, cell.box.top + slack);
        // A cell that overlaps the next row by no more than the slack does not span it. The
        // maximum keeps very low cells from ending before they begin.
        cell.lastRow = std::max(lineAt(rows, cell.box.bottom - slack), cell.firstRow);
        cell.firstColumn = lineAt(columns, cell.box.left + slack);
        cell.lastColumn = std::max(lineAt(columns, cell.box.right - slack), cell.firstColumn);
        // Without rulings, a cell across three or more columns is held to the first one.
        if (!isRuled && columns.size() > 2 && cell.firstColumn == 0 && cell.lastColumn + 1 == int(columns.size()))
            cell.lastColumn = cell.firstColumn;
    }
}

std::vector<int> CellGrid::startsOf(int Box::*side) const {
    std::vector<int> edges, starts;
    for (const CellPlace& cell : cells) edges.push_back(cell.box.*side);
    std::ranges::sort(edges);
    // Measured from the first edge of a group, so groups cannot creep: with a slack of 15, edges
    // 100, 110 and 120 give starts 100 and 120.
    for (const int edge : edges)
        if (starts.empty() || edge > starts.back() + slack) starts.push_back(edge);
    return starts;
}

std::shared_ptr<ZoneRecord> CellGrid::record() const {
    ZoneRecord grid{.columnCount = int(columns.size()), .rowCount = int(rows.size())};
    for (const CellPlace& cell : cells) Box_Union(grid.box, cell.box);
    grid.columnBounds = columns;
    // The far edge closes the last column, so there is one bound more than columns.
    grid.columnBounds.push_back(grid.box.right);
    grid.rowBounds = rows;
    grid.rowBounds.push_back(grid.box.bottom);
    return std::make_shared<ZoneRecord>(std::move(grid));
}

Box CellGrid::withRulings(const CellPlace& cell, const Box& table) const {
    const auto startOf = [](const std::vector<int>& starts, int line, int first, int end) {
        return line == 0 ? first : line < int(starts.size()) ? starts[size_t(line)] : end;
    };
    // Worked out again from the box, since the constructor may have cut lastColumn down to the
    // first column.
    const int lastColumn = std::max(lineAt(columns, cell.box.right - slack), cell.firstColumn);
    return grownBy({.left = startOf(columns, cell.firstColumn, table.left, table.right),
                    .top = startOf(rows, cell.firstRow, table.top, table.bottom),
                    .right = startOf(columns, lastColumn + 1, table.left, table.right),
                    .bottom = startOf(rows, cell.lastRow + 1, table.top, table.bottom)},
                   1);
}
