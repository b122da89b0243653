/*
 * Puts one table and a few cells on an empty page, lets buildTableGrids work out the grid, and
 * compares it with what each case in gridCases expects. A case gives the boxes of the cells, the
 * range of rows and columns each should get, and the bounds between columns and rows. A cell is
 * tied to its table by the shared id.
 */
#include "layout/regions/TableGrid.h"
#include "layout/BoxPage.h"

#include <gtest/gtest.h>

namespace {

constexpr int tableId = 7;

struct Cell {
    int left, top, right, bottom;
};
struct Place {
    int firstRow, lastRow, firstColumn, lastColumn;
    bool operator==(const Place&) const = default;
};
void PrintTo(const Place& place, std::ostream* out) {
    *out << "rows " << place.firstRow << "-" << place.lastRow << ", columns " << place.firstColumn << "-"
         << place.lastColumn;
}

struct GridCase {
    const char* name;
    std::vector<Cell> cells;
    std::vector<Place> places;
    std::vector<int> columnBounds, rowBounds;
};

// Places are inclusive ranges, in the order of the cells. Between the edges 195 and 205 the column
// bound is the middle, 200, and 100 and 103 give 102. The row bound below a head that ends at 60
// is the top of the next cells, 70.
const GridCase gridCases[] = {
    {"one cell", {{50, 100, 400, 200}}, {{0, 0, 0, 0}}, {50, 400}, {100, 200}},
    {"two columns a little apart",
     {{0, 0, 100, 50}, {103, 0, 200, 50}},
     {{0, 0, 0, 0}, {0, 0, 1, 1}},
     {0, 102, 200},
     {0, 50}},
    {"a head across two columns",
     {{0, 0, 400, 60}, {0, 70, 195, 130}, {205, 70, 400, 130}},
     {{0, 0, 0, 1}, {1, 1, 0, 0}, {1, 1, 1, 1}},
     {0, 200, 400},
     {0, 70, 130}},
    {"one on the other is moved a row down",
     {{0, 0, 100, 100}, {0, 10, 100, 110}, {150, 0, 250, 100}},
     {{0, 0, 0, 0}, {1, 1, 0, 0}, {1, 1, 1, 1}},
     {0, 125, 250},
     {0, 1, 110}},
};

} // namespace

TEST(TableGrid, CellsFindTheirRowsAndColumns) {
    for (const GridCase& grid : gridCases) {
        SCOPED_TRACE(grid.name);
        BoxPage page;
        LA la(page);
        LATableRgn& table = la.regions.addTable({tableId, a4Page()});
        for (const Cell& cell : grid.cells)
            la.regions.cells.emplace_back(0, boxOf(cell.left, cell.top, cell.right, cell.bottom), tableId);
        buildTableGrids(la);
        std::vector<Place> places;
        for (const LACellRgn& cell : la.regions.cells)
            places.push_back({cell.firstRow, cell.lastRow, cell.firstColumn, cell.lastColumn});
        EXPECT_EQ(places, grid.places);
        EXPECT_EQ(table.columnBounds, grid.columnBounds);
        EXPECT_EQ(table.rowBounds, grid.rowBounds);
    }
}
