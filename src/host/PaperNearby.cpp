/*
 * Averages the grey of each spot, then spreads the lightest averages along the rows and after that
 * down the columns, so that a spot full of print takes its grey from the lightest one in a square
 * around it.
 */
#include "host/PaperNearby.h"

#include <algorithm>
#include <numeric>

namespace hostara {

namespace {

// Each spot takes the lightest grey of those up to half an inch away in its row or column of so many.
void spread(std::vector<uint8_t>& greys, int step, int length) {
    constexpr int reach = 6;
    // Without this copy a light grey would be handed on from spot to spot, far beyond the reach.
    const std::vector<uint8_t> before = greys;
    for (int i = 0; i < int(greys.size()); ++i) {
        const int place = i / step % length;
        for (int k = -std::min(reach, place); k <= std::min(reach, length - 1 - place); ++k)
            greys[size_t(i)] = std::max(greys[size_t(i)], before[size_t(i + k * step)]);
    }
}

}

PaperNearby::PaperNearby(const GreyImage& image, int spotSide) : side(spotSide), across(spotsAlong(image.width, side)) {
    const int down = spotsAlong(image.height, side);
    std::vector<int64_t> sums(size_t(across) * size_t(down));
    forSpotRows(image, side, [&](int spot, const uint8_t* first, const uint8_t* end) {
        sums[size_t(spot)] = std::accumulate(first, end, sums[size_t(spot)]);
    });
    for (int spot = 0; spot < int(sums.size()); ++spot) {
        // Spots at the edges may be cut off: with a width of 110 and a side of 25, the fifth has
        // 10 columns.
        const int columns = std::min(side, image.width - spot % across * side);
        const int rows = std::min(side, image.height - spot / across * side);
        paper.push_back(uint8_t(sums[size_t(spot)] / (columns * rows)));
    }
    spread(paper, 1, across);
    spread(paper, across, down);
}

}
