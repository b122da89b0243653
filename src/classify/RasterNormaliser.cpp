#include "classify/RasterNormaliser.h"

#include <algorithm>
#include <cstdint>

namespace {

constexpr int tallSource = 50; // rows

// The part of a target pixel, in thousandths, that must be ink, for a source that is `blackness` percent ink.
int neededCoverage(int blackness, int sourceHeight) {
    const int b = blackness;
    if (sourceHeight < tallSource) {
        if (b < 40) return (50 + 9 * b) / 2;
        if (b < 60) return 9 * b;
        return b < 71 ? 50 + 9 * b : 550 + 4 * b;
    }
    if (b < 26) return b + 5;
    if (b < 51) return 19 * b - 450;
    if (b < 71) return 5 * b + 250;
    return b < 91 ? 10 * b - 100 : 19 * b - 910;
}

// Calls use(source cell, length) for every source cell that target cell `cell` overlaps. Lengths are such that a source
// cell is `targetSize` long and a target cell `sourceSize`.
template<class Use> void overlaps(int cell, int sourceSize, int targetSize, Use use) {
    const int start = cell * sourceSize, end = start + sourceSize;
    for (int source = start / targetSize; source * targetSize < end; ++source)
        use(source, std::min(end, (source + 1) * targetSize) - std::max(start, source * targetSize));
}

}

bool Rn_Scale(const ByteRaster& source, ByteRaster& target) {
    const int64_t area = int64_t(source.width) * source.height;
    const int64_t ink = area - std::count(source.pixels.begin(), source.pixels.begin() + area, uint8_t(0));
    if (ink == 0) return false;

    const int blackness = int(std::min<int64_t>((area / 2 + 100 * ink) / area, 99));
    // At least 1: a tall source with next to no ink would otherwise come out all black.
    const int64_t threshold = std::max<int64_t>((area * neededCoverage(blackness, source.height) + 500) / 1000, 1);

    target.pixels.assign(size_t(target.width) * size_t(target.height), 0);
    std::vector<int> columnInk(source.width); // ink of one target row, by source column
    for (int row = 0; row < target.height; ++row) {
        std::fill(columnInk.begin(), columnInk.end(), 0);
        overlaps(row, source.height, target.height, [&](int sourceRow, int length) {
            const uint8_t* pixels = source.row(sourceRow);
            for (int x = 0; x < source.width; ++x) columnInk[x] += pixels[x] ? length : 0;
        });
        for (int column = 0; column < target.width; ++column) {
            int64_t covered = 0;
            overlaps(column, source.width, target.width,
                     [&](int sourceColumn, int length) { covered += int64_t(columnInk[sourceColumn]) * length; });
            target.pixels[size_t(row) * target.width + column] = covered >= threshold;
        }
    }
    return true;
}
