#pragma once

#include "host/PnmImage.h"

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace hostara {

// How many spots such a length has. The last one may be smaller.
inline int spotsAlong(int length, int side) { return (length + side - 1) / side; }

// Calls the function with each row of pixels in each spot of the image: with the spot's number and the pixels.
template<class Function> void forSpotRows(const GreyImage& image, int side, Function function) {
    const int across = spotsAlong(image.width, side);
    const uint8_t* pixel = image.pixels.data();
    for (int y = 0; y < image.height; ++y)
        for (int left = 0, spot = y / side * across; left < image.width; left += side, ++spot) {
            const uint8_t* const first = std::exchange(pixel, pixel + std::min(side, image.width - left));
            function(spot, first, pixel);
        }
}

// The grey of the paper near each place: that of the lightest spot within half an inch.
class PaperNearby {
public:
    PaperNearby(const GreyImage& image, int spotSide); // a twelfth of an inch
    int at(int x, int y) const { return paper[size_t(y / side) * size_t(across) + size_t(x / side)]; }

private:
    int side, across;
    std::vector<uint8_t> paper;
};

}
