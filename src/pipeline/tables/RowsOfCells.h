#pragma once

// Where cells hold several lines, the lines beside each other are no rows, but the cells of a row end together: there
// is more white than between their lines. Texts and lists beside each other have such white at rows of their own.

#include "pipeline/tables/RowsOrTexts.h"

#include <vector>

class RowsOfCells {
public:
    explicit RowsOfCells(const std::vector<PrintColumn>&);

    // Whether the two belong to such rows, as all does that stands between cells of a row
    bool hold(const PrintColumn& left, const PrintColumn& right) const;

private:
    std::vector<Box> tables;
};
