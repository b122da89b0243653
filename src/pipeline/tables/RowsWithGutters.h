#pragma once

// Rows of words with white that runs down between them: a table, or something that only looks like one.

#include "pipeline/tables/WordRows.h"

#include <span>
#include <vector>

class RowsWithGutters {
public:
    RowsWithGutters(std::span<const WordRow>, int lineHeight); // the rows must outlive it

    const Box& area() const { return box; }

    // Else they may be addresses beside each other, boxes of a chart, or columns of text.
    bool areTable() const;

private:
    struct Column {
        Span place;
        std::vector<Span> cells; // where there are any
    };

    void findColumns();
    bool hasCells(const WordRow&) const;
    bool isAligned(const Column&) const;
    bool isText(const Column&) const;
    bool areHalvesOfPage() const;
    bool areLists() const;

    std::span<const WordRow> rows;
    int height;
    Box box;
    std::vector<Column> columns;
};
