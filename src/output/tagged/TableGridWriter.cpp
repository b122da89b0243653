/*
 * Covers the grid of a table position by position, so that cells which span several rows or
 * columns, and places without a cell, get records too. The constructor gathers the borders and
 * writes the grid record. After that each cell needs its start call before its text and its end
 * call behind it, in order of rows and columns, and finish comes last. The current row and the
 * next column to write are shared by all these steps, as is the count of rows still covered in
 * each column.
 */
#include "output/tagged/TableGridWriter.h"

#include "output/tagged/TaggedRecordText.h"

#include <algorithm>

namespace {

// The left bound of the block's column, when it stands in a column set.
int columnLeft(const PageContext& page, const TextBlockRecord& block, int otherwise) {
    // Ends up as the last start of a column set at or before the block, since the walk stops at
    // the block itself.
    const TextBlockRecord* head = nullptr;
    for (const TextBlockRecord* other = page.blocks.first; other; other = other->next) {
        if (startsColumnSet(*other)) head = other;
        if (other == &block) break;
    }
    const size_t column = size_t(std::max(block.layout.columnIndex, 0));
    return head && column < head->layout.points.size() ? head->layout.points[column].first : otherwise;
}

std::vector<int> spansOf(const std::vector<int>& bounds, int shift) {
    std::vector<int> spans;
    // An inner bound occurs twice, as the end of one span and the start of the next: 0, 50, 120
    // give 0, 50, 50, 120. Fewer than two bounds give none.
    for (size_t i = 0; i + 1 < bounds.size(); i++) {
        spans.push_back(bounds[i] + shift);
        spans.push_back(bounds[i + 1] + shift);
    }
    return spans;
}

} // namespace

// The first cell must have a zone record, which is kept by reference and so has to outlive the
// writer. Borders are gathered from this cell onwards, and before any row is written, because the
// row records carry them.
TableGridWriter::TableGridWriter(const PageContext& page, const TextBlockRecord& firstCell, Positions positions)
    : grid_(*firstCell.zoneRecord), columns_(size_t(grid_.columnCount)),
      borders_(size_t(grid_.columnCount) * size_t(grid_.rowCount)) {
    for (const TextBlockRecord* cell = &firstCell; cell; cell = cell->next)
        if (cell->zoneRecord == &grid_) markBorders(*cell);
    WriteTavoTableGrid(page, firstCell, positions);
}

bool TableGridWriter::isInGrid(Position place) const {
    return place.row >= 0 && place.column >= 0 && place.row < grid_.rowCount && place.column < grid_.columnCount;
}

// A ruling borders the cells on both its sides.
void TableGridWriter::markEdge(Position before, bool Borders::*itsSide, Position behind, bool Borders::*otherSide) {
    // At the rim of the table one of the two positions lies outside and is passed over.
    if (isInGrid(before)) bordersAt(before).*itsSide = true;
    if (isInGrid(behind)) bordersAt(behind).*otherSide = true;
}

void TableGridWriter::markBorders(const TextBlockRecord& cell) {
    const LayoutValues& place = cell.layout;
    const int top = std::max(place.startRow, 0), left = std::max(place.startColumn, 0);
    // Only the outline of a cell is marked, not the bounds between the positions it spans. A top
    // ruling in row 2 also gives row 1 its bottom border.
    for (int column = left; column <= place.endColumn; column++) {
        if (cell.borders.top) markEdge({top - 1, column}, &Borders::bottom, {top, column}, &Borders::top);
        if (cell.borders.bottom)
            markEdge({place.endRow, column}, &Borders::bottom, {place.endRow + 1, column}, &Borders::top);
    }
    for (int row = top; row <= place.endRow; row++) {
        if (cell.borders.left) markEdge({row, left - 1}, &Borders::right, {row, left}, &Borders::left);
        if (cell.borders.right)
            markEdge({row, place.endColumn}, &Borders::right, {row, place.endColumn + 1}, &Borders::left);
    }
}

void TableGridWriter::WriteTavoTableGrid(const PageContext& page, const TextBlockRecord& block,
                                         Positions positions) const {
    const Box& box = grid_.box;
    const bool ofTable = positions == Positions::OfTable;
    const int shift = ofTable ? std::min(box.left, columnLeft(page, block, 0)) - box.left : 0;
    writeRecord(Record::Grid{.zone = grid_.zoneId,
                             .box = box,
                             .columnCount = grid_.columnCount,
                             .rowCount = grid_.rowCount,
                             .isText = true,
                             .columns = spansOf(grid_.columnBounds, shift),
                             .rows = spansOf(grid_.rowBounds, ofTable ? -box.top : 0)});
}

void TableGridWriter::Out_TableNextRow() {
    // The row starts at -1, so the first call leads to row 0.
    row_++;
    column_ = 0;
    for (Column& column : columns_) column.rowsLeft = std::max(column.rowsLeft, 0);
    if (row_ >= grid_.rowCount) return;
    Record::GridRow record{};
    for (int column = 0; column < grid_.columnCount; column++) record.cells.push_back(bordersAt({row_, column}));
    writeRecord(record);
}

void TableGridWriter::Out_TableCell(bool isOpen) {
    Column& column = columns_[size_t(column_)];
    writeRecord(Record::GridCell{.zone = grid_.zoneId,
                                 .column = column_ + 1,
                                 .columnSpan = column.span,
                                 .rowsLeft = column.rowsLeft,
                                 .isOpen = isOpen,
                                 .alignment = alignment_,
                                 .verticalAlignment = verticalAlignment_});
    // Uses up one covered row: a cell over three rows goes out with 3, then 2 and 1 in the rows
    // below, and after that the position is free.
    column.rowsLeft = std::max(column.rowsLeft - 1, 0);
    column_++;
}

// Positions that no cell fills, unless one above covers them
void TableGridWriter::fillRow(int end) {
    while (column_ < std::min(end, grid_.columnCount)) {
        Column& column = columns_[size_t(column_)];
        const bool isEmpty = column.rowsLeft < 1;
        // A span of 0 marks the position as empty. It goes out as open, a covered one as not open.
        if (isEmpty) column.span = 0;
        Out_TableCell(isEmpty);
    }
}

void TableGridWriter::Out_TableCellStart(const TextBlockRecord& cell) {
    const LayoutValues& place = cell.layout;
    alignment_ = cell.cellAlignment;
    verticalAlignment_ = cell.cellVerticalAlignment;
    // Completes the rows above the cell. Before the first row there is nothing to fill. A start
    // row beyond the grid is taken as the last row.
    while (row_ < std::min(std::max(place.startRow, 0), grid_.rowCount - 1)) {
        if (row_ >= 0) fillRow(grid_.columnCount);
        Out_TableNextRow();
    }
    fillRow(place.startColumn);
    // The row is full already, so the cell gets no record.
    if (column_ >= grid_.columnCount) return;
    // Both ends count: rows 2 to 4 are 3 rows.
    columns_[size_t(column_)] = {place.endRow - place.startRow + 1, place.endColumn - place.startColumn + 1};
    Out_TableCell(true);
}

void TableGridWriter::Out_TableCellEnd(const TextBlockRecord& cell) {
    const LayoutValues& place = cell.layout;
    // The remaining columns of the cell follow with falling spans: a cell three columns wide
    // starts with 3, then come 2 and 1. Each column needs its own row count, as the rows below are
    // filled column by column.
    while (column_ <= std::min(place.endColumn, grid_.columnCount - 1)) {
        columns_[size_t(column_)] = {place.endRow - row_ + 1, place.endColumn - column_ + 1};
        Out_TableCell(false);
    }
}

void TableGridWriter::finish() {
    fillRow(grid_.columnCount);
    // Rows in which no cell starts still get their record and positions, so the grid reaches its
    // full row count.
    while (row_ + 1 < grid_.rowCount) {
        Out_TableNextRow();
        fillRow(grid_.columnCount);
    }
    writeTag('A');
}
