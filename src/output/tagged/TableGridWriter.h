#pragma once

// Writes the grid of a table around the text of its cells, row by row.

#include "pagetext/PageTextModel.h"

class TableGridWriter {
public:
    // With the table's first cell. Positions count from the table, or from its place on the page.
    enum class Positions { OfTable, OfPage };
    TableGridWriter(const PageContext&, const TextBlockRecord& firstCell, Positions);

    bool isOf(const ZoneRecord* grid) const { return grid == &grid_; }
    void Out_TableCellStart(const TextBlockRecord&); // all positions up to the cell, and the cell
    void Out_TableCellEnd(const TextBlockRecord&);
    void finish(); // the rest of the grid

private:
    struct Column {
        int rowsLeft, span; // rows that a cell above still covers
    };
    struct Position {
        int row, column;
    };
    Borders& bordersAt(Position place) { return borders_[size_t(place.row * grid_.columnCount + place.column)]; }
    bool isInGrid(Position) const;
    void markEdge(Position before, bool Borders::*itsSide, Position behind, bool Borders::*otherSide);
    void markBorders(const TextBlockRecord&);
    void WriteTavoTableGrid(const PageContext&, const TextBlockRecord&, Positions) const;
    void Out_TableNextRow();
    void Out_TableCell(bool isOpen);
    void fillRow(int end);

    const ZoneRecord& grid_;
    std::vector<Column> columns_;
    std::vector<Borders> borders_;
    int row_ = -1, column_ = 0;
    int alignment_ = 0, verticalAlignment_ = 0; // of the cell being written
};
