#include "host/Thresholding.h"

#include <algorithm>
#include <cmath>

namespace hostara {

namespace {

bool isBlackAndWhite(const GreyImage& image) {
    return std::ranges::all_of(image.pixels, [](uint8_t pixel) { return pixel == 0 || pixel == 255; });
}

// Sums over all pixels above and left of a corner, so that the sum of any window takes four look-ups.
template<class Value> std::vector<int64_t> runningSums(const GreyImage& image, Value value) {
    const size_t stride = size_t(image.width) + 1;
    std::vector<int64_t> sums(stride * (size_t(image.height) + 1));
    for (int y = 0; y < image.height; ++y) {
        int64_t row = 0;
        for (int x = 0; x < image.width; ++x) {
            row += value(image.pixels[size_t(y) * size_t(image.width) + size_t(x)]);
            sums[size_t(y + 1) * stride + size_t(x + 1)] = sums[size_t(y) * stride + size_t(x + 1)] + row;
        }
    }
    return sums;
}

// The mean and the deviation of the grey around each pixel.
class Surroundings {
public:
    Surroundings(const GreyImage& image, int reach)
        : width_(image.width), height_(image.height), reach_(reach),
          sums_(runningSums(image, [](int64_t grey) { return grey; })),
          squares_(runningSums(image, [](int64_t grey) { return grey * grey; })) {}

    struct Grey {
        double mean, deviation;
    };
    Grey around(int x, int y) const {
        const size_t left = size_t(std::max(x - reach_, 0)), right = size_t(std::min(x + reach_ + 1, width_));
        const size_t top = size_t(std::max(y - reach_, 0)), bottom = size_t(std::min(y + reach_ + 1, height_));
        const size_t stride = size_t(width_) + 1;
        const auto inWindow = [&](const std::vector<int64_t>& all) {
            return double(all[bottom * stride + right] - all[top * stride + right] - all[bottom * stride + left] +
                          all[top * stride + left]);
        };
        const double count = double((right - left) * (bottom - top)), mean = inWindow(sums_) / count;
        return {mean, std::sqrt(std::max(inWindow(squares_) / count - mean * mean, 0.0))};
    }

private:
    const int width_, height_, reach_;
    const std::vector<int64_t> sums_, squares_;
};

// Whether a pixel is black, for every pixel of the image.
template<class Test> void setBlackWhere(BitImage& page, Test isBlack) {
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if (isBlack(x, y))
                page.rows[size_t(y) * size_t(page.bytesPerRow) + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
}

}

BitImage toBlackAndWhite(const GreyImage& image, int dpi) {
    BitImage page;
    page.width = image.width;
    page.height = image.height;
    page.xDpi = page.yDpi = dpi;
    page.bytesPerRow = 4 * ((image.width + 31) / 32);
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));

    const auto pixel = [&](int x, int y) { return image.pixels[size_t(y) * size_t(image.width) + size_t(x)]; };
    if (isBlackAndWhite(image)) {
        setBlackWhere(page, [&](int x, int y) { return pixel(x, y) == 0; });
        return page;
    }
    const Surroundings surroundings(image, std::max(dpi / 12, 4)); // a window of a sixth of an inch
    setBlackWhere(page, [&](int x, int y) {
        constexpr double share = 0.2, usualDeviation = 128;
        const auto [mean, deviation] = surroundings.around(x, y);
        return pixel(x, y) < mean * (1 + share * (deviation / usualDeviation - 1));
    });
    return page;
}

}
