#include "host/PnmImage.h"

#include "host/HostPage.h"

#include <algorithm>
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
        isPlain_ = format < 4;
        const bool isBits = format == 1 || format == 4, isColour = format == 3 || format == 6;
        largest_ = isBits ? 1 : number();
        if (largest_ < 1 || largest_ > 65535) fail("has a bad largest value");
        if (!isPlain_) ++place_; // one blank ends the head

        const size_t samples = size_t(image.width) * size_t(image.height) * (isColour ? 3 : 1);
        const size_t packedRow = size_t((image.width + 7) / 8);
        needBytes(!isPlain_ && isBits ? packedRow * size_t(image.height) : samples * bytesOfSample());
        image.pixels.reserve(size_t(image.width) * size_t(image.height));
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                image.pixels.push_back(isBits ? bit(x, image.width) : isColour ? luminance() : grey(sample()));
        return image;
    }

private:
    [[noreturn]] void fail(const char* why) const { throw std::runtime_error(path_ + " " + why); }

    // Plain samples are numbers of at least one digit.
    size_t bytesOfSample() const { return !isPlain_ && largest_ > 255 ? 2 : 1; }

    void needBytes(size_t count) const {
        if (bytes_.size() < place_ || bytes_.size() - place_ < count) fail("ends too early");
    }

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

    uint8_t bit(int x, int width) { return isPlain_ ? plainBit() : packedBit(x, width); }

    uint8_t plainBit() {
        skipBlanks();
        needBytes(1);
        return bytes_[place_++] == '1' ? 0 : 255;
    }

    uint8_t packedBit(int x, int width) {
        const bool isBlack = uint8_t(bytes_[place_]) >> (7 - x % 8) & 1;
        if (x % 8 == 7 || x == width - 1) ++place_;
        return isBlack ? 0 : 255;
    }

    int sample() {
        if (isPlain_) return number();
        const int high = uint8_t(bytes_[place_++]);
        return largest_ > 255 ? high << 8 | uint8_t(bytes_[place_++]) : high;
    }

    uint8_t grey(int value) const { return uint8_t(int64_t(std::min(value, largest_)) * 255 / largest_); }

    uint8_t luminance() {
        const int red = grey(sample()), green = grey(sample()), blue = grey(sample());
        return uint8_t((299 * red + 587 * green + 114 * blue) / 1000);
    }

    const std::string& path_;
    std::string bytes_;
    size_t place_ = 0;
    int largest_ = 1;
    bool isPlain_ = false; // numbers instead of bytes
};

}

GreyImage readPnm(const std::string& path) { return PnmReader(path).read(); }

}
