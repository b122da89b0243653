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
    for (int y = 0; y < height; ++y)
        for (const auto& [first, end, pixels] : bands) {
            const int from = y + pixels;
            inFastestForm([=, moved = &result.pixels[size_t(y) * size_t(width)], a = row(from - 1), b = row(from),
                           c = row(from + 1), d = row(from + 2), ofA = weights[0].data(), ofB = weights[1].data(),
                           ofC = weights[2].data(), ofD = weights[3].data()] {
                for (int x = first; x < end; ++x)
                    moved[x] = mixed(a[x], b[x], c[x], d[x], {ofA[x], ofB[x], ofC[x], ofD[x]});
            });
        }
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
