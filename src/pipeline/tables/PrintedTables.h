#pragma once

// Tables in the print of a region: rulings part their cells, and where these are missing, white that runs down between
// columns.

#include "pipeline/tables/TableLines.h"

#include <span>

struct PrintedTable {
    std::vector<Box> cells; // row by row
    bool isOutOfStep;       // Lines of some cells stand beside the white between those of others.
    bool isRuled;           // where rulings part cells
};

struct Rulings {
    Bitmap level;             // of the print
    std::vector<Box> between; // what upright and level ones part, row by row
    std::vector<Box> names;   // of groups: such boxes stand beside several rows
};

// From top to bottom. Where rulings part cells, all is one table.
std::vector<PrintedTable> tablesAmong(const Bitmap& print, Rulings&);

// The cells of the lines of one table. White parts what no ruling does.
PrintedTable cellsOf(std::span<const TableLine>, const White&, const Rulings&, const WhiteWidths&);
