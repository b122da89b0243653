/*
 * Gives each ink pixel's cell the length of its run, held at 255 to fit a byte. Rows are filled
 * run by run. Columns need two passes over the plane: the downward one counts on from the cell
 * above, so that a run's lowest cell holds its length, and the upward one, which must come second,
 * carries that length to the top.
 */
#include "imaging/runs/RunTagging.h"

#include "imaging/bitmap/BitRow.h"

#include <algorithm>

namespace {

constexpr int longestRun = 255;

void setInk(const uint8_t* row, int width, uint8_t* cells) {
    std::fill_n(cells, width, uint8_t(0));
    forEachRun(row, width, [&](int first, int last) { std::fill(cells + first, cells + last + 1, uint8_t(1)); });
}

// Each cell of ink counts on from the one above it.
void countDown(const uint8_t* above, uint8_t* cells, int width) {
    // The comparison adds 0 once 255 is reached, where a byte would otherwise wrap to 0.
    for (int x = 0; x < width; x++) cells[x] = cells[x] ? above[x] + (above[x] < longestRun) : 0;
}

void takeFromBelow(const uint8_t* below, uint8_t* cells, int width) {
    // Counts 1, 2, 3 become 3, 3, 3.
    for (int x = 0; x < width; x++) cells[x] = cells[x] && below[x] ? below[x] : cells[x];
}

} // namespace

void Run_TagRunsH(const Bitmap& bitmap, PixelPlane& plane) {
    for (int y = 0; y < bitmap.height; y++) {
        uint8_t* cells = plane.byteRow(y);
        std::fill_n(cells, bitmap.width, uint8_t(0));
        forEachRun(bitmap.row(y), bitmap.width, [&](int first, int last) {
            std::fill(cells + first, cells + last + 1, uint8_t(std::min(last - first + 1, longestRun)));
        });
    }
}

void Run_TagRunsV(const Bitmap& bitmap, PixelPlane& plane) {
    const int width = bitmap.width, height = bitmap.height;
    for (int y = 0; y < height; y++) {
        setInk(bitmap.row(y), width, plane.byteRow(y));
        if (y > 0) countDown(plane.byteRow(y - 1), plane.byteRow(y), width);
    }
    for (int y = height - 2; y >= 0; y--) takeFromBelow(plane.byteRow(y + 1), plane.byteRow(y), width);
}
