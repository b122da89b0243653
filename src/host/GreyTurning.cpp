#include "host/GreyTurning.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace hostara {

namespace {

GreyImage turnedClockwise(const GreyImage& image) {
    constexpr size_t block = 32; // pixels of so many rows and columns stay at hand
    const size_t width = size_t(image.width), height = size_t(image.height);
    GreyImage result{image.height, image.width, std::vector<uint8_t>(width * height)};
    for (size_t top = 0; top < height; top += block)
        for (size_t left = 0; left < width; left += block)
            for (size_t x = left; x < std::min(left + block, width); ++x)
                for (size_t y = top; y < std::min(top + block, height); ++y)
                    result.pixels[x * height + height - 1 - y] = image.pixels[y * width + x];
    return result;
}

// How much each of four pixels in a line counts for a place between the second and the third. Cubic weights keep edges
// sharp.
constexpr int whole = 64;
using Weights = std::array<int16_t, 4>;

Weights weightsAt(double t) {
    const double t2 = t * t, t3 = t2 * t;
    const auto part = [](double weight) { return int16_t(std::lround(whole * weight)); };
    Weights weights{part((2 * t2 - t3 - t) / 2), 0, part((4 * t2 - 3 * t3 + t) / 2), part((t3 - t2) / 2)};
    weights[1] = int16_t(whole - weights[0] - weights[2] - weights[3]);
    return weights;
}

uint8_t mixed(int a, int b, int c, int d, const Weights& weights) {
    const int16_t sum = int16_t(a * weights[0] + b * weights[1] + c * weights[2] + d * weights[3] + whole / 2);
    return uint8_t(std::clamp<int16_t>(int16_t(sum / whole), 0, 255));
}

void mixColumns(const std::array<const uint8_t*, 4>& rows, const std::array<std::vector<int16_t>, 4>& weights,
                int first, int end, uint8_t* __restrict mixture) {
    const auto [a, b, c, d] = rows;
    const int16_t *const ofA = weights[0].data(), *const ofB = weights[1].data(), *const ofC = weights[2].data(),
                         *const ofD = weights[3].data();
#pragma GCC ivdep
    for (int x = first; x < end; ++x) mixture[x] = mixed(a[x], b[x], c[x], d[x], {ofA[x], ofB[x], ofC[x], ofD[x]});
}

// Columns move down, the further the more they lie to the right, and those on the left move up.
GreyImage shearedDown(const GreyImage& image, double shear) {
    const int width = image.width, height = image.height;
    GreyImage result{width, height, std::vector<uint8_t>(image.pixels.size())};
    const auto row = [&](int y) { return &image.pixels[size_t(std::clamp(y, 0, height - 1)) * size_t(width)]; };
    struct Band { // columns that move by as many whole pixels
        int first, end, pixels;
    };
    std::vector<Band> bands;
    std::array<std::vector<int16_t>, 4> weights; // of all columns
    for (int x = 0; x < width; ++x) {
        const double way = (width / 2 - x) * shear;
        const int pixels = int(std::floor(way));
        if (bands.empty() || bands.back().pixels != pixels) bands.push_back({x, x, pixels});
        bands.back().end = x + 1;
        const Weights ofColumn = weightsAt(way - pixels);
        for (size_t i = 0; i < weights.size(); ++i) weights[i].push_back(ofColumn[i]);
    }
    constexpr int atOnce = 32; // what is too much for one band is covered by the next
    for (Band& band : bands)
        band.end = std::min(band.first + (band.end - band.first + atOnce - 1) / atOnce * atOnce, width);
    for (int y = 0; y < height; ++y)
        inFastestForm([&] {
            uint8_t* const moved = &result.pixels[size_t(y) * size_t(width)];
            for (const auto& [first, end, pixels] : bands)
                mixColumns({row(y + pixels - 1), row(y + pixels), row(y + pixels + 1), row(y + pixels + 2)}, weights,
                           first, end, moved);
        });
    return result;
}

// Rows move to the right, the further the more they lie above, and those below move to the left.
void shearRight(GreyImage& image, double shear) {
    const int width = image.width;
    std::vector<uint8_t> padded;
    for (int y = 0; y < image.height; ++y) {
        const double way = (y - image.height / 2) * shear;
        const int pixels = int(std::floor(way)), margin = std::abs(pixels) + 2;
        uint8_t* const row = &image.pixels[size_t(y) * size_t(width)];
        padded.assign(size_t(width + 2 * margin), row[0]);
        std::copy_n(row, width, padded.begin() + margin);
        std::fill_n(padded.end() - margin, margin, row[width - 1]);
        inFastestForm([=, weights = weightsAt(way - pixels), from = &padded[size_t(margin + pixels - 1)]] {
            for (int x = 0; x < width; ++x) row[x] = mixed(from[x], from[x + 1], from[x + 2], from[x + 3], weights);
        });
    }
}

}

GreyImage turned(const GreyImage& given, const Turning& turning) {
    if (turning.quarters % 4 == 0) {
        const double shear = std::sin(turning.tilt);
        GreyImage image = shearedDown(given, shear);
        shearRight(image, shear);
        return image;
    }
    GreyImage image = turning.quarters % 2 ? turnedClockwise(given) : given;
    if (turning.quarters / 2 % 2) std::ranges::reverse(image.pixels);
    return turning.tilt == 0 ? image : turned(image, {.tilt = turning.tilt});
}

}
