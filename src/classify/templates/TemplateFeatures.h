#pragma once

// What the template store compares of two letters: the ink of grid cells in each quarter.

#include "imaging/rects/Box.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

struct SChunk;

struct Profile2D {
    int rows, columns;
    const uint8_t* cells; // row by row
};
struct ProfileDistance {
    int sum = 0, count = 0; // squares of the differences, and how many were summed
};
// Cells that only `b` has count against it; those that only `a` has do so when asked for. The last extra row and the
// last extra cell of a row, which a letter's edge cuts, never count.
ProfileDistance Cls_CompareProfiles(const Profile2D& a, const Profile2D& b, bool countsExtraOfA);

// Top left, top right, bottom left, bottom right. The middle row and column belong to both sides.
std::array<Box, 4> Cls_SplitQuadrants(const SChunk& chunk);

// Cells are counted from the middle of the letter outwards.
struct ZoneGrid {
    int columns, rows;          // as many as it takes to cover the quadrant
    std::vector<uint8_t> cells; // row by row
};
using ZoneGrids = std::array<ZoneGrid, 4>;
// Counts the ink of the chunk's quadrants into cells, at most 127 in each. The answer is the ink of all quadrants.
int Cls_CountCellInk(const SChunk& chunk, int cellWidth, int cellHeight, ZoneGrids& grids);
