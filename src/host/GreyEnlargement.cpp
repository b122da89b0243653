#include "host/GreyEnlargement.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace hostara {

namespace {

// The mean width of the strokes in pixels. Wide ink is no stroke, and where hardly any ink is as high as a letter there
// is only dust.
double strokeWidth(const BitImage& image) {
    constexpr int widest = 50, lowestLetter = 5;
    int64_t ink = 0, strokes = 0, pieces = 0, letters = 0;
    std::vector<int> above(size_t(image.width) + 2), rows = above; // so many rows of connected ink end at a pixel
    for (int y = 0; y < image.height; ++y) {
        const uint8_t* row = &image.rows[size_t(y) * size_t(image.bytesPerRow)];
        const auto isInk = [&](int x) { return x < image.width && row[x / 8] >> (7 - x % 8) & 1; };
        std::ranges::fill(rows, 0);
        for (int x = 0; x < image.width; ++x) {
            if (!isInk(x)) continue;
            const int first = x;
            while (isInk(x)) ++x;
            const int height = 1 + *std::max_element(&above[size_t(first)], &above[size_t(x) + 2]);
            std::fill(&rows[size_t(first) + 1], &rows[size_t(x) + 1], height);
            if (x - first <= widest) ink += x - first, ++strokes;
            pieces += height == 1;
            letters += height == lowestLetter;
        }
        std::swap(above, rows);
    }
    return 10 * letters > pieces ? double(ink) / double(strokes) : widest;
}

// A new pixel lies between four old ones, of which the second is the last at or before it.
struct Place {
    int second;
    std::array<double, 4> weights;
};

// How much a pixel at some distance counts, so that edges stay sharp.
double cubicWeight(double distance) {
    constexpr double a = -0.75;
    const double d = std::abs(distance);
    return d < 1 ? ((a + 2) * d - (a + 3)) * d * d + 1 : a * (((d - 5) * d + 8) * d - 4);
}

std::vector<Place> placesOf(int newSize, int times) {
    std::vector<Place> places;
    for (int i = 0; i < newSize; ++i) {
        const double at = (i + 0.5) / times - 0.5;
        Place place{int(std::floor(at)), {}};
        for (int k = 0; k < 4; ++k) place.weights[size_t(k)] = cubicWeight(at - (place.second - 1 + k));
        places.push_back(place);
    }
    return places;
}

// The value between four, which stand `step` apart.
uint8_t between(const uint8_t* line, int size, size_t step, const Place& place) {
    double sum = 0.5;
    for (int k = 0; k < 4; ++k)
        sum += place.weights[size_t(k)] * line[size_t(std::clamp(place.second - 1 + k, 0, size - 1)) * step];
    return uint8_t(std::clamp(sum, 0.0, 255.0));
}

}

int helpfulEnlargement(const BitImage& image) {
    const double width = strokeWidth(image);
    const int times = width < 2.1 ? 3 : width < 4 ? 2 : 1;
    return std::min(times, largestSide / std::max(image.width, image.height));
}

GreyImage enlarged(const GreyImage& image, int times) {
    const size_t width = size_t(image.width), newWidth = width * size_t(times);
    GreyImage wide{image.width * times, image.height, std::vector<uint8_t>(newWidth * size_t(image.height))};
    const std::vector<Place> columns = placesOf(wide.width, times);
    for (size_t y = 0; y < size_t(image.height); ++y)
        for (size_t x = 0; x < newWidth; ++x)
            wide.pixels[y * newWidth + x] = between(&image.pixels[y * width], image.width, 1, columns[x]);

    GreyImage large{wide.width, image.height * times, std::vector<uint8_t>(wide.pixels.size() * size_t(times))};
    const std::vector<Place> rows = placesOf(large.height, times);
    for (size_t y = 0; y < rows.size(); ++y)
        for (size_t x = 0; x < newWidth; ++x)
            large.pixels[y * newWidth + x] = between(&wide.pixels[x], image.height, newWidth, rows[y]);
    return large;
}

}
