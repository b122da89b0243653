#pragma once

// The rows and columns of a ruled table, by where its cells begin. Cells may reach over several of them.

#include "imaging/rects/Box.h"

#include <memory>
#include <vector>

struct ZoneRecord;

struct CellPlace {
    Box box; // on the page
    int firstRow, lastRow, firstColumn, lastColumn;
};

class CellGrid {
public:
    // Without rulings, the heading of a group is in the first column, however long it is.
    explicit CellGrid(const std::vector<Box>& onLargeImage, bool isRuled = true);

    std::shared_ptr<ZoneRecord> record() const;

    // The box of a cell with the rulings beside it: no word of the table lies outside of all these.
    Box withRulings(const CellPlace&, const Box& table) const;

    std::vector<CellPlace> cells;

private:
    std::vector<int> startsOf(int Box::*side) const;

    const int slack;
    std::vector<int> columns, rows; // where they start
};
