#include "classify/templates/ZoneDensities.h"

#include "imaging/bitmap/RasterShaping.h"

#include <algorithm>
#include <cstdlib>

namespace {

// How far the ink stands off the two edges in some rows, all rows together. Each edge is sought in its own half.
struct Margins {
    int left = 0, right = 0;
};
Margins marginsOf(const ByteRaster& letter, int firstRow, int rows) {
    Margins margins;
    for (int y = firstRow; y < firstRow + rows; ++y) {
        const uint8_t* row = letter.row(y);
        int left = 0, right = 0;
        while (left < letter.width / 2 && !row[left]) ++left;
        while (right < letter.width / 2 && !row[letter.width - 1 - right]) ++right;
        margins.left += left;
        margins.right += right;
    }
    return margins;
}

void shiftLeft(uint8_t* row, int width, int columns) {
    const int shift = std::min(columns, width);
    std::copy(row + shift, row + width, row);
    std::fill(row + width - shift, row + width, uint8_t(0));
}

}

void Cls_Deslant(ByteRaster& letter) {
    const int quarter = letter.height / 4;
    if (quarter < 1) return;
    const Margins top = marginsOf(letter, 0, quarter), bottom = marginsOf(letter, letter.height - quarter, quarter);
    if (top.left <= bottom.left || top.right >= bottom.right) return;
    const int leftLean = 4 * (top.left - bottom.left) / (3 * quarter);
    const int rightLean = 4 * (bottom.right - top.right) / (3 * quarter);
    const int tolerance = letter.width < 4 ? 1 : (letter.width + 4) / 8;
    if (std::min(leftLean, rightLean) < 3 || std::abs(leftLean - rightLean) > tolerance) return;

    const int rowsForEachStep = std::max(letter.height / leftLean, 1);
    for (int y = 0; y < letter.height; ++y)
        shiftLeft(letter.row(y), letter.width, std::max(leftLean - y / rowsForEachStep, 0));
    int firstRow, firstColumn;
    Blob_CropRaster(letter, firstRow, firstColumn);
}

ZoneDensities Cls_ZoneDensities(const ByteRaster& letter) {
    constexpr int cells = 9, fixedPoint = 14;
    ZoneDensities densities{};
    if (letter.width < 1 || letter.height < 1) return densities;
    const int stepX = (cells << fixedPoint) / letter.width, stepY = (cells << fixedPoint) / letter.height;
    std::array<int, cells * cells> total{}, ink{};
    for (int y = 0; y < letter.height; ++y)
        for (int x = 0; x < letter.width; ++x) {
            const size_t cell = size_t((int64_t(y) * stepY >> fixedPoint) * cells + (int64_t(x) * stepX >> fixedPoint));
            ++total[cell];
            ink[cell] += letter.row(y)[x] != 0;
        }
    constexpr int blackest = 512;
    for (size_t i = 0; i < densities.size(); ++i)
        if (total[i]) densities[i] = int16_t(int64_t(blackest) * ink[i] / total[i]);
    const int highest = *std::ranges::max_element(densities);
    for (int16_t& density : densities)
        if (density) density = int16_t(blackest * density / highest);
    return densities;
}
