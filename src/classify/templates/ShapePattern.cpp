#include "classify/templates/ShapePattern.h"

#include <bit>

namespace {

constexpr int tilesInRow = patternSide / 4;

// Differing pixels, and again those with a differing pixel above or to the left of them.
constexpr int differenceWeight(unsigned tile) {
    return std::popcount(tile) + std::popcount((tile << 4) & tile & 0xFFFF) +
           std::popcount(((tile & 0x7777) << 1) & tile);
}

}

constexpr std::array<uint8_t, 65536> differenceWeights = [] {
    std::array<uint8_t, 65536> weights{};
    for (unsigned tile = 0; tile < weights.size(); ++tile) weights[tile] = uint8_t(differenceWeight(tile));
    return weights;
}();

ShapePattern patternOf(const ByteRaster& raster) {
    ShapePattern pattern;
    for (int y = 0; y < patternSide; ++y)
        for (int tile = 0; tile < tilesInRow; ++tile) {
            const uint8_t* four = &raster.pixels[size_t(y * patternSide + 4 * tile)];
            uint16_t& bits = pattern.tiles[y / 4 * tilesInRow + tile];
            bits = uint16_t(bits << 4 | !!four[0] << 3 | !!four[1] << 2 | !!four[2] << 1 | !!four[3]);
        }
    return pattern;
}

int inkOf(const ShapePattern& pattern) {
    int ink = 0;
    for (uint16_t tile : pattern.tiles) ink += std::popcount(tile);
    return ink;
}

int patternDistance(const ShapePattern& a, const ShapePattern& b) {
    int sum = 0;
    for (int tile = 0; tile < patternTiles; ++tile) sum += differenceWeights[a.tiles[tile] ^ b.tiles[tile]];
    return sum;
}
