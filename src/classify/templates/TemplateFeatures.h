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

struct ZoneGrid {
    Box area;
    int cellWidth, cellHeight;
    bool startsRight = false, startsBelow = false; // the side from which cells are counted
    std::vector<uint8_t> cells;                    // row by row, as many as it takes to cover the area

    int columns() const { return (area.right - area.left) / cellWidth + 1; }
    int rows() const { return (area.bottom - area.top) / cellHeight + 1; }
};
// Counts the chunk's ink into the grid's cells, at most 127 in each. The answer is the ink inside the area.
int Cls_CountCellInk(const SChunk& chunk, ZoneGrid& grid);
