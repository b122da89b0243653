#include "host/PhotoDots.h"

#include <algorithm>
#include <array>

namespace hostara {

namespace {

constexpr int side = 8; // of the pattern that repeats

// How far each place of the pattern is behind the others in turning black. The next one is always far from the last.
constexpr int turnOf(int x, int y) {
    int turn = 0;
    for (int bit = 1; bit < side; bit *= 2) turn = 4 * turn + 2 * !((x ^ y) & bit) + !(y & bit);
    return turn;
}

struct Tones {
    int black, white; // what is as dark or as light as that has no grey
};

// Paper stays free of dots, also where it is uneven.
Tones tonesOf(const GreyImage& image) {
    constexpr size_t step = 61;
    std::vector<uint8_t> some;
    for (size_t i = 0; i < image.pixels.size(); i += step) some.push_back(image.pixels[i]);
    std::ranges::sort(some);
    const int black = some[some.size() / 100], paper = some[some.size() / 2], lightest = some[some.size() * 95 / 100];
    const int range = lightest - black, unevenness = std::clamp(3 * (lightest - paper), range / 32, range / 8);
    return {black, std::max(lightest - unevenness, black + 1)};
}

}

std::vector<uint8_t> inDots(const GreyImage& image, int enlargement) {
    const auto [black, white] = tonesOf(image);
    const int width = image.width * enlargement, height = image.height * enlargement;
    const size_t bytesPerRow = size_t(4 * ((width + 31) / 32));
    std::vector<uint8_t> rows(bytesPerRow * size_t(height));
    for (int y = 0; y < height; ++y) {
        const uint8_t* const pixels = &image.pixels[size_t(y / enlargement) * size_t(image.width)];
        std::array<int, side> limits;
        for (int x = 0; x < side; ++x)
            limits[size_t(x)] = black + (white - black) * (2 * turnOf(x, y % side) + 1) / (2 * side * side);
        for (int x = 0; x < width; ++x)
            if (pixels[x / enlargement] < limits[size_t(x % side)])
                rows[size_t(y) * bytesPerRow + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
    }
    return rows;
}

}
