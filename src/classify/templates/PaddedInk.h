#pragma once

// A letter's ink with blank cells round it, in rows of whole vectors: loops over it need no care for edges.

#include "imaging/bitmap/ByteRaster.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <vector>

using SixteenCells = uint8_t __attribute__((vector_size(16)));

class PaddedInk {
public:
    static constexpr int cellsAtOnce = sizeof(SixteenCells);

    const int width, height;
    const int rowLength; // at least width + 1, a multiple of cellsAtOnce

    explicit PaddedInk(const ByteRaster& raster)
        : width(raster.width), height(raster.height), rowLength((width / cellsAtOnce + 1) * cellsAtOnce),
          cells(size_t(height + 2) * size_t(rowLength) + 2 * cellsAtOnce) {
        for (int y = 0; y < height; ++y) std::memcpy(row(y), raster.row(y), size_t(width));
        for (uint8_t* cell = row(0); cell < row(height); cell += cellsAtOnce) put(cell, (at(cell) != 0) & 1);
    }

    // 1 is ink. From row -1 to row `height`, and in each from cell -1 to the row's length.
    uint8_t* row(int y) { return cells.data() + cellsAtOnce + ptrdiff_t(y + 1) * rowLength; }
    const uint8_t* row(int y) const { return cells.data() + cellsAtOnce + ptrdiff_t(y + 1) * rowLength; }

    int64_t ink() const {
        constexpr uint64_t sumOfBytes = 0x0101010101010101; // in the highest byte
        int64_t sum = 0;
        for (const uint8_t* cell = row(0); cell < row(height); cell += sizeof(uint64_t)) {
            uint64_t eight;
            std::memcpy(&eight, cell, sizeof eight);
            sum += int64_t(eight * sumOfBytes >> 56);
        }
        return sum;
    }

    static SixteenCells at(const uint8_t* cell) {
        SixteenCells sixteen;
        std::memcpy(&sixteen, cell, sizeof sixteen);
        return sixteen;
    }
    static void put(uint8_t* cell, SixteenCells sixteen) { std::memcpy(cell, &sixteen, sizeof sixteen); }

private:
    std::vector<uint8_t> cells;
};
