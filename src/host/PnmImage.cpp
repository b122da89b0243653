#include "host/PnmImage.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace hostara {

namespace {

class PnmReader {
public:
    explicit PnmReader(const std::string& path) : path_(path) {
        std::ifstream file(path, std::ios::binary);
        if (!file) fail("cannot be opened");
        bytes_.assign(std::istreambuf_iterator<char>(file), {});
    }

    GreyImage read() {
        if (bytes_.size() < 3 || bytes_[0] != 'P' || bytes_[1] < '1' || bytes_[1] > '6')
            fail("is no PBM, PGM or PPM image");
        const int format = bytes_[1] - '0';
        place_ = 2;
        GreyImage image;
        image.width = number();
        image.height = number();
        if (image.width < 1 || image.height < 1 || image.width > largestSide || image.height > largestSide)
            fail("has a size that is not supported (1 to 32000 pixels on a side)");
        const bool isBits = format == 1 || format == 4, isColour = format == 3 || format == 6, isPlain = format < 4;
        largest_ = isBits ? 1 : number();
        if (largest_ < 1 || largest_ > 65535) fail("has a bad largest value");
        if (!isPlain) ++place_; // one blank ends the head
        const size_t pixels = size_t(image.width) * size_t(image.height);
        const size_t needed = isPlain  ? pixels * (isColour ? 3 : 1)
                              : isBits ? size_t((image.width + 7) / 8) * size_t(image.height)
                                       : pixels * (isColour ? 3 : 1) * (largest_ > 255 ? 2 : 1);
        if (bytes_.size() < place_ || bytes_.size() - place_ < needed) fail("ends too early");
        image.pixels.resize(pixels);
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                image.pixels[size_t(y) * size_t(image.width) + size_t(x)] = isPlain && isBits ? plainBit()
                                                                            : isBits   ? packedBit(x, image.width)
                                                                            : isColour ? luminance(isPlain)
                                                                                       : grey(sample(isPlain));
        return image;
    }

private:
    [[noreturn]] void fail(const char* why) const { throw std::runtime_error(path_ + " " + why); }

    void skipBlanks() {
        while (place_ < bytes_.size()) {
            const char c = bytes_[place_];
            if (c == '#')
                while (place_ < bytes_.size() && bytes_[place_] != '\n') ++place_;
            else if (c == ' ' || (c >= '\t' && c <= '\r'))
                ++place_;
            else
                return;
        }
    }

    int number() {
        skipBlanks();
        int value = -1;
        for (; place_ < bytes_.size() && bytes_[place_] >= '0' && bytes_[place_] <= '9'; ++place_)
            value = std::min(std::max(value, 0) * 10 + (bytes_[place_] - '0'), 1000000);
        if (value < 0) fail("is damaged: a number is missing");
        return value;
    }

    uint8_t plainBit() {
        skipBlanks();
        if (place_ >= bytes_.size()) fail("ends too early");
        return bytes_[place_++] == '1' ? 0 : 255;
    }

    uint8_t packedBit(int x, int width) {
        const bool isBlack = uint8_t(bytes_[place_]) >> (7 - x % 8) & 1;
        if (x % 8 == 7 || x == width - 1) ++place_;
        return isBlack ? 0 : 255;
    }

    int sample(bool isPlain) {
        if (isPlain) return number();
        const int high = uint8_t(bytes_[place_++]);
        return largest_ > 255 ? high << 8 | uint8_t(bytes_[place_++]) : high;
    }

    uint8_t grey(int value) const { return uint8_t(int64_t(std::min(value, largest_)) * 255 / largest_); }

    uint8_t luminance(bool isPlain) {
        const int red = grey(sample(isPlain)), green = grey(sample(isPlain)), blue = grey(sample(isPlain));
        return uint8_t((299 * red + 587 * green + 114 * blue) / 1000);
    }

    const std::string& path_;
    std::string bytes_;
    size_t place_ = 0;
    int largest_ = 1;
};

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

}

GreyImage readPnm(const std::string& path) { return PnmReader(path).read(); }

BitImage toBlackAndWhite(const GreyImage& image, int dpi) {
    BitImage page;
    page.width = image.width;
    page.height = image.height;
    page.xDpi = page.yDpi = dpi;
    page.bytesPerRow = 4 * ((image.width + 31) / 32);
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    const auto setBlack = [&](int x, int y) {
        page.rows[size_t(y) * size_t(page.bytesPerRow) + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
    };
    const auto pixel = [&](int x, int y) { return image.pixels[size_t(y) * size_t(image.width) + size_t(x)]; };

    if (isBlackAndWhite(image)) {
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                if (pixel(x, y) == 0) setBlack(x, y);
        return page;
    }

    const auto sums = runningSums(image, [](int64_t grey) { return grey; });
    const auto squares = runningSums(image, [](int64_t grey) { return grey * grey; });
    const size_t stride = size_t(image.width) + 1;
    const int reach = std::max(dpi / 12, 4); // a window of a sixth of an inch
    constexpr double share = 0.2, usualDeviation = 128;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            const size_t left = size_t(std::max(x - reach, 0)), right = size_t(std::min(x + reach + 1, image.width));
            const size_t top = size_t(std::max(y - reach, 0)), bottom = size_t(std::min(y + reach + 1, image.height));
            const auto inWindow = [&](const std::vector<int64_t>& all) {
                return double(all[bottom * stride + right] - all[top * stride + right] - all[bottom * stride + left] +
                              all[top * stride + left]);
            };
            const double count = double((right - left) * (bottom - top)), mean = inWindow(sums) / count;
            const double deviation = std::sqrt(std::max(inWindow(squares) / count - mean * mean, 0.0));
            if (pixel(x, y) < mean * (1 + share * (deviation / usualDeviation - 1))) setBlack(x, y);
        }
    return page;
}

}
