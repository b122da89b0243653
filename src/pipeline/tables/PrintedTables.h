#pragma once

// Tables whose columns no ruling parts, but white that runs down between them.

#include "pipeline/tables/TableLines.h"

#include <span>

struct PrintedTable {
    std::vector<Box> cells; // row by row
    bool isOutOfStep;       // Lines of some cells stand beside the white between those of others.
};

// From top to bottom, in print that is read as one text. The rulings are those between its lines.
std::vector<PrintedTable> tablesAmong(const Bitmap& print, const Bitmap& levelRulings);

// The cells of the lines of one table, whose columns the white parts
PrintedTable cellsOf(std::span<const TableLine>, const White&, const Bitmap& levelRulings, const WhiteWidths&);
