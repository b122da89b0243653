#include "host/Tints.h"

#include <algorithm>
#include <utility>

namespace hostara {

namespace {

constexpr int none = 1000; // no pixel is nearly as light

// Print leaves some of its ground free in each spot.
std::vector<int> lightestOfSpots(const GreyImage& image, int side, int across) {
    std::vector<int> lightest(size_t(across) * size_t(spotsAlong(image.height, side)));
    forSpotRows(image, side, [&](int spot, const uint8_t* first, const uint8_t* end) {
        lightest[size_t(spot)] = std::max(lightest[size_t(spot)], int(*std::max_element(first, end)));
    });
    return lightest;
}

// Calls the function with each of the spots around one.
template<class Function> void forNeighbours(int spot, int across, int count, Function function) {
    const int column = spot % across;
    for (int row = std::max(spot / across - 1, 0); row <= std::min(spot / across + 1, count / across - 1); ++row)
        for (int x = std::max(column - 1, 0); x <= std::min(column + 1, across - 1); ++x) function(row * across + x);
}

// The light parts of a photo hang together with its dark ones, and are no tints either.
void clearPhotos(std::vector<int>& tints, std::vector<int> darkSpots, int across) {
    while (!darkSpots.empty()) {
        const int spot = darkSpots.back();
        darkSpots.pop_back();
        tints[size_t(spot)] = none;
        forNeighbours(spot, across, int(tints.size()), [&](int next) {
            if (tints[size_t(next)] != none) darkSpots.push_back(next);
            tints[size_t(next)] = none;
        });
    }
}

}

Tints::Tints(const GreyImage& image, const PaperNearby& paper, int spotSide)
    : side(spotSide), across(spotsAlong(image.width, side)) {
    std::vector<int> tints = lightestOfSpots(image, side, across), dark;
    const int count = int(tints.size());
    for (int spot = 0; spot < count; ++spot) {
        int& grey = tints[size_t(spot)];
        const int nearby = paper.at(spot % across * side, spot / across * side);
        if (5 * grey < 2 * nearby) dark.push_back(spot); // too dark to print on
        if (10 * grey > 9 * nearby) grey = none;         // as light as the paper
    }
    clearPhotos(tints, std::move(dark), across);
    greys = tints;
    for (int spot = 0; spot < count; ++spot)
        if (const int grey = tints[size_t(spot)]; grey != none)
            forNeighbours(spot, across, count,
                          [&](int next) { greys[size_t(next)] = std::min(greys[size_t(next)], grey); });
}

}
