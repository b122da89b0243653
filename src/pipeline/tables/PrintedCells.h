#pragma once

// Cells that no ruling parts, but white between their print. Cells are given at the middle scale, row by row.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <span>
#include <vector>

Box atLargeScale(const Box&);

// Upright rulings may part some columns only.
void partColumns(std::vector<Box>& cells, const Bitmap& large);

// Level rulings may part groups of rows only: below the heads most cells have several entries.
bool areGroups(std::span<const std::span<Box>> rows, const Bitmap& large);

// The rows of a group, or the group itself when it has fewer. What names the group stands beside all of them.
std::vector<Box> printedRows(std::span<const Box> group, const Bitmap& large, size_t fewest);
