#include "imaging/bitmap/RasterShaping.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct RowInk {
    int longestRun = 0, first = -1; // first ink column, -1 without ink
};

// How the left edge moves from column to column: `shift` columns over the whole height, one every `step` + 1 rows.
struct Shear {
    int step, shift = 0;
    bool toTheLeft = false; // the lower rows begin further left
};

RowInk measureRow(const uint8_t* row, int width) {
    RowInk ink;
    for (int x = 0, run = 0; x < width; ++x) {
        run = row[x] ? run + 1 : 0;
        if (run && ink.first < 0) ink.first = x;
        ink.longestRun = std::max(ink.longestRun, run);
    }
    return ink;
}

// The slant shows in left edges ten rows apart; a jump of more than one column is another stroke, not a slant.
Shear findShear(const std::vector<RowInk>& rows, int width) {
    const int height = int(rows.size());
    int count = 0, sum = 0;
    for (int y = 0; y + 10 < height; ++y) {
        const int moved = rows[y].first - rows[y + 10].first;
        if (std::abs(moved) > 1) continue;
        ++count;
        sum += moved;
    }
    if (sum == 0) return {height};
    const int step = count * 11 / std::abs(sum), shift = height / step;
    if (shift == 0 || shift * 16 > width) return {height};
    return {step, shift, sum > 0};
}

}

void Blob_NormaliseRaster(ByteRaster& raster) {
    const int width = raster.width, height = raster.height;
    std::vector<RowInk> rows(height);
    for (int y = 0; y < height; ++y) rows[y] = measureRow(raster.row(y), width);

    const Shear shear = findShear(rows, width);
    const int longRun = (width >> 1) - (width >> 4);
    auto isLong = [&](const RowInk& row) { return row.longestRun > longRun; };
    int longRows = int(std::count_if(rows.begin(), rows.end(), isLong));
    if (3 * longRows > height) longRows = 0;

    const int quota = (height - longRows) * 100 / 60, newWidth = width - shear.shift;
    int offset = shear.toTheLeft ? shear.shift : 0, untilMove = shear.step, fill = height;
    uint8_t* to = raster.pixels.data();
    for (int y = 0; y < height; ++y, --untilMove) {
        if (untilMove < 0) {
            untilMove = shear.step;
            offset += shear.toTheLeft ? -1 : 1;
        }
        if (!isLong(rows[y])) {
            const bool isKept = fill < quota;
            fill += isKept ? height : height - quota;
            if (!isKept) continue;
        }
        const uint8_t* from = raster.row(y) + offset;
        to = std::copy(from, from + newWidth, to);
    }
    raster.width = newWidth;
    raster.height = int((to - raster.pixels.data()) / std::max(newWidth, 1));
    raster.pixels.resize(to - raster.pixels.data());
}
