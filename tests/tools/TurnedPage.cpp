#include "tools/TurnedPage.h"

#include "tools/Ink.h"

#include <algorithm>
#include <cmath>
#include <utility>

using hostara::BitImage;

namespace {

BitImage blank(int width, int height, const BitImage& like) {
    BitImage image = like;
    image.width = width;
    image.height = height;
    image.bytesPerRow = (width + 31) / 32 * 4;
    image.rows.assign(size_t(image.bytesPerRow) * size_t(height), 0);
    return image;
}

// A pixel of the result is ink where the source has ink at the place that `source` gives for it.
template<class Source> BitImage drawn(BitImage image, const BitImage& from, Source source) {
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            const auto [fromX, fromY] = source(x, y);
            if (isInk(from, fromX, fromY)) setInk(image, x, y);
        }
    return image;
}

}

BitImage turned(const BitImage& image, int quarters) {
    if (quarters == 0) return image;
    BitImage result = blank(image.height, image.width, image);
    std::swap(result.xDpi, result.yDpi);
    return turned(drawn(std::move(result), image, [&](int x, int y) { return std::pair(y, image.height - 1 - x); }),
                  quarters - 1);
}

BitImage tilted(const BitImage& image, double degrees) {
    const double angle = degrees * M_PI / 180, sine = std::sin(angle), cosine = std::cos(angle);
    const int width = int(image.width * cosine + image.height * std::abs(sine)),
              height = int(image.height * cosine + image.width * std::abs(sine));
    return drawn(blank(width, height, image), image, [&](int x, int y) {
        const double dx = x - width / 2.0, dy = y - height / 2.0;
        return std::pair(int(std::lround(image.width / 2.0 + dx * cosine + dy * sine)),
                         int(std::lround(image.height / 2.0 + dy * cosine - dx * sine)));
    });
}

BitImage negative(const BitImage& image) {
    BitImage result = blank(image.width, image.height, image);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if (!isInk(image, x, y)) setInk(result, x, y);
    return result;
}

BitImage sideBySide(const BitImage& left, const BitImage& right) {
    const BitImage image = blank(left.width + right.width, std::max(left.height, right.height), left);
    const auto fromLeft = [](int x, int y) { return std::pair(x, y); };
    return drawn(drawn(image, left, fromLeft), right, [&](int x, int y) { return std::pair(x - left.width, y); });
}
