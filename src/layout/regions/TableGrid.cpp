/*
 * Turns the cells of a table into numbered rows and columns. The edges of all cells are sorted
 * along one axis and gathered into grid lines, and each cell takes its place from the lines of its
 * edges. Cells that land on one place lead to added rows, so row bounds and cell order are worked
 * out only after that step, while columns are settled before it. The grid holds pointers to the
 * cells in la.regions.cells, whose place fields are overwritten.
 */
#include "layout/regions/TableGrid.h"

#include "layout/regions/Axis.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <tuple>

namespace {

constexpr int slack = 18, farGap = 85, nearGap = 25;

using Cells = std::vector<LACellRgn*>;

// Every edge of a cell, and the number of the grid line that it lies on.
struct GridLines {
    // Both lists run in parallel and ascend, which the binary searches in lineOf and columnBounds
    // rely on.
    std::vector<int> edges, lines;

    int count() const { return std::max(lines.back(), 1); } // of rows or columns
    // The edge must be one of those collected from the cells, since the search expects to find it.
    int lineOf(int edge) const {
        return std::min(lines[std::ranges::lower_bound(edges, edge) - edges.begin()], count());
    }
};

std::vector<int> edgesOf(const Cells& cells, const Axis& along) {
    std::vector<int> edges;
    for (const LACellRgn* cell : cells) edges.insert(edges.end(), {cell->*along.low, cell->*along.high});
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    return edges;
}

bool hasCellBetween(const Cells& cells, const Axis& along, int from, int to) {
    return std::ranges::any_of(cells, [&](const LACellRgn* cell) {
        return cell->*along.low >= from - slack && cell->*along.high <= to + slack;
    });
}

int smallestCell(const Cells& cells, const Axis& along) {
    int smallest = std::numeric_limits<int>::max();
    for (const LACellRgn* cell : cells) smallest = std::min(smallest, along.length(*cell));
    return smallest;
}

// Where the current line began, the edge just before, and the edge being judged.
struct EdgeStep {
    int lineStart, before, edge;
};

bool startsLine(const Cells& cells, const Axis& along, const EdgeStep& step, int tolerance) {
    const bool isApart = step.edge >= step.before + nearGap;
    // Distance is measured from the start of the line, so a run of small steps cannot stretch it
    // without limit. Across the page 85 is enough; down the page the edge must also be 25 past the
    // one before.
    if (step.edge >= step.lineStart + farGap && (along == across || isApart)) return true;
    // With a tolerance of 42 down the page, an edge 30 below the line start stays on that line.
    // Across the page it stays only if it is also less than 25 from the edge before.
    if (step.edge < step.lineStart + tolerance && (along == down || isApart)) return false;
    return hasCellBetween(cells, along, step.lineStart, step.edge);
}

// Edges that lie close together make one line, unless a cell fits between them.
GridLines gridLines(const Cells& cells, const Axis& along) {
    // Rows get a tolerance smaller by the slack, and not below 0, so an edge one smallest cell
    // height away still reaches the test for a cell between.
    const int tolerance = along == down ? std::max(smallestCell(cells, along) - slack, 0) : smallestCell(cells, along);
    GridLines grid{edgesOf(cells, along), {0}};
    int lineStart = grid.edges[0];
    for (size_t i = 1; i < grid.edges.size(); ++i) {
        const bool isNew = startsLine(cells, along, {lineStart, grid.edges[i - 1], grid.edges[i]}, tolerance);
        grid.lines.push_back(grid.lines.back() + isNew);
        if (isNew) lineStart = grid.edges[i];
    }
    return grid;
}

void placeCells(const Cells& cells, const GridLines& rowLines, const GridLines& columnLines) {
    for (LACellRgn* cell : cells) {
        cell->firstRow = std::min(rowLines.lineOf(cell->top), rowLines.count() - 1);
        cell->lastRow = std::max(rowLines.lineOf(cell->bottom) - 1, cell->firstRow);
        cell->firstColumn = std::min(columnLines.lineOf(cell->left), columnLines.count() - 1);
        cell->lastColumn = std::max(columnLines.lineOf(cell->right) - 1, cell->firstColumn);
    }
}

bool areOnOnePlace(const LACellRgn& a, const LACellRgn& b) {
    return a.lastColumn >= b.firstColumn && b.lastColumn >= a.firstColumn && a.lastRow >= b.firstRow &&
           b.lastRow >= a.firstRow;
}

// Rows are put in until the two stand one below the other. Returns how many.
int separate(const Cells& cells, LACellRgn& a, LACellRgn& b) {
    const int sharedRow = std::max(a.firstRow, b.firstRow);
    const int shared = std::min(a.lastRow, b.lastRow) - sharedRow + 1;
    LACellRgn& lower = a.top < b.top ? b : a;
    lower.firstRow += shared;
    lower.lastRow += shared;
    for (LACellRgn* cell : cells) {
        if (cell == &a || cell == &b) continue;
        // A cell beside the two that starts in the shared row moves down with the lower one, while
        // one that starts above and reaches the row grows longer. With both in row 1, the lower
        // goes to row 2 and a cell in row 2 to row 3.
        if (cell->firstRow >= sharedRow) cell->firstRow += shared;
        if (cell->lastRow >= sharedRow) cell->lastRow += shared;
    }
    return shared;
}

int separateOverlappingCells(const Cells& cells) {
    int newRows = 0;
    for (size_t i = 0; i < cells.size(); ++i)
        for (size_t j = i + 1; j < cells.size(); ++j)
            if (areOnOnePlace(*cells[i], *cells[j])) newRows += separate(cells, *cells[i], *cells[j]);
    return newRows;
}

std::vector<int> columnBounds(const GridLines& grid) {
    std::vector<int> bounds;
    for (int line = 0; line <= grid.count(); ++line) {
        const auto [first, last] = std::ranges::equal_range(grid.lines, line);
        const int count = int(last - first);
        if (!count) {
            bounds.push_back(bounds.back() + 1);
            continue;
        }
        const auto start = grid.edges.begin() + (first - grid.lines.begin());
        // The bound is the rounded mean of the edges on the line: 100 and 103 give (1 + 203) / 2 =
        // 102.
        bounds.push_back((std::accumulate(start, start + count, count / 2)) / count);
    }
    return bounds;
}

// Where the first of its cells begins. Rows that were put in have no line of their own.
std::vector<int> rowBounds(const Cells& cells, int rowCount) {
    std::vector<int> bounds(size_t(rowCount) + 1, std::numeric_limits<int>::max());
    for (const LACellRgn* cell : cells) bounds[cell->firstRow] = std::min(bounds[cell->firstRow], cell->top);
    bounds.back() = (*std::ranges::max_element(cells, {}, &LACellRgn::bottom))->bottom;
    for (size_t row = 1; row < bounds.size(); ++row) {
        const bool isEmpty = bounds[row] == std::numeric_limits<int>::max();
        // Bounds must rise strictly, so a row in which no cell begins, or one beginning too high,
        // is set 1 below the row before.
        bounds[row] = isEmpty ? bounds[row - 1] + 1 : std::max(bounds[row], bounds[row - 1] + 1);
    }
    return bounds;
}

// Of cells on one place the later comes first.
Cells inGridOrder(Cells cells) {
    // The stable sort keeps this reversed order among cells with equal row and column.
    std::ranges::reverse(cells);
    std::ranges::stable_sort(cells, {},
                             [](const LACellRgn* cell) { return std::tuple(cell->firstRow, cell->firstColumn); });
    return cells;
}

void buildCellGrid(LATableRgn& table, const Cells& cells) {
    const GridLines rowLines = gridLines(cells, down), columnLines = gridLines(cells, across);
    placeCells(cells, rowLines, columnLines);
    const int newRows = separateOverlappingCells(cells);
    table.columnBounds = columnBounds(columnLines);
    table.rowBounds = rowBounds(cells, rowLines.count() + newRows);
    table.inOrder = inGridOrder(cells);
}

} // namespace

void buildTableGrids(LA& la) {
    for (LATableRgn& table : la.regions.tables) {
        Cells cells;
        for (LACellRgn& cell : la.regions.cells)
            if (cell.tableId == table.id) cells.push_back(&cell);
        // A table without cells keeps its bounds and order as they were; the steps below need at
        // least one edge.
        if (!cells.empty()) buildCellGrid(table, cells);
    }
}
