#pragma once

// Where cells hold several lines, the lines beside each other are no rows, but the cells of a row end together: there
// is more white than between their lines. Texts and lists beside each other have such white at rows of their own.

#include "pipeline/text/PrintLines.h"

#include <cstddef>
#include <vector>

// Pieces of print below each other. Lengths are those of the large image.
struct PrintColumn {
    std::vector<PrintLine> lines; // from top to bottom
    Box box{};                    // around them
    int lineHeight = 0;
    size_t frame = 0; // that it stands in
    bool isHeadline = false;
    size_t gutters = 0;      // between columns of its own
    bool hasLeaders = false; // at the ends of its lines
    bool hasColons = false;  // there, as labels have
};

class RowsOfCells {
public:
    explicit RowsOfCells(const std::vector<PrintColumn>&);

    // How sure it is, from 0 to 1, that the two belong to such rows, as all does that stands between cells of a row
    float through(const PrintColumn& left, const PrintColumn& right) const;

private:
    struct Table {
        Box box;
        float sureness;
    };
    std::vector<Table> tables;
};
