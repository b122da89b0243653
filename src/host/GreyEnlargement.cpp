#include "host/GreyEnlargement.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <span>

namespace hostara {

namespace {

// How much the old pixels count, from two before to two behind, for each of the new ones in the place of one. Cubic
// weights keep edges sharp.
constexpr int parts = 64;
using Weights = std::array<int16_t, 5>;
constexpr Weights ofTwo[] = {{-2, 17, 56, -7, 0}, {0, -7, 56, 17, -2}};
constexpr Weights ofThree[] = {{-4, 24, 51, -7, 0}, {0, 0, parts, 0, 0}, {0, -7, 51, 24, -4}};

std::span<const Weights> weightsFor(int times) {
    return times == 2 ? std::span<const Weights>(ofTwo) : std::span<const Weights>(ofThree);
}

// Each value of the result is between those of the five lines.
void mix(const std::array<const uint8_t*, 5>& lines, const Weights& weights, uint8_t* __restrict result, int size) {
    inFastestForm([=] {
        const auto [a, b, c, d, e] = lines;
        const auto [ofA, ofB, ofC, ofD, ofE] = weights;
        uint8_t* const mixed = result;
#pragma GCC ivdep
        for (int i = 0, end = size; i < end; ++i) {
            const int16_t sum = int16_t(a[i] * ofA + b[i] * ofB + c[i] * ofC + d[i] * ofD + e[i] * ofE + parts / 2);
            mixed[i] = uint8_t(std::clamp<int16_t>(int16_t(sum / parts), 0, 255));
        }
    });
}

// Deals the pixels of some lines out in turn.
template<size_t n> void dealOut(const std::array<const uint8_t*, n>& lines, uint8_t* __restrict result, int size) {
    inFastestForm([=] {
        for (int i = 0; i < size; ++i)
            for (size_t k = 0; k < n; ++k) result[size_t(i) * n + k] = lines[k][i];
    });
}

// The rows of an image as they are needed, each made wider
class WideRows {
public:
    WideRows(const GreyImage& image, int times) : image(image), times(times), padded(size_t(image.width + 2 * reach)) {
        mixed.fill(std::vector<uint8_t>(size_t(image.width)));
        rows.fill(std::vector<uint8_t>(size_t(image.width) * size_t(times)));
        for (int y = 0; y < reach; ++y) add(y);
    }
    // Those from two before the row to two behind it. Rows are asked for from the first on.
    std::array<const uint8_t*, 5> around(int y) {
        add(y + reach);
        std::array<const uint8_t*, 5> lines;
        for (int k = -reach; k <= reach; ++k)
            lines[size_t(k + reach)] = rows[size_t(std::clamp(y + k, 0, image.height - 1)) % rows.size()].data();
        return lines;
    }

private:
    void add(int y) {
        if (y >= image.height) return;
        const size_t width = size_t(image.width);
        const uint8_t* const pixels = &image.pixels[size_t(y) * width];
        std::copy_n(pixels, width, padded.begin() + reach);
        std::fill_n(padded.begin(), reach, pixels[0]);
        std::fill_n(padded.end() - reach, reach, pixels[width - 1]);
        uint8_t* const result = rows[size_t(y) % rows.size()].data();
        for (size_t k = 0; k < size_t(times); ++k)
            mix({&padded[0], &padded[1], &padded[2], &padded[3], &padded[4]}, weightsFor(times)[k], mixed[k].data(),
                image.width);
        if (times == 2)
            dealOut<2>({mixed[0].data(), mixed[1].data()}, result, image.width);
        else
            dealOut<3>({mixed[0].data(), mixed[1].data(), mixed[2].data()}, result, image.width);
    }

    static constexpr int reach = 2;
    const GreyImage& image;
    int times;
    std::vector<uint8_t> padded;
    std::array<std::vector<uint8_t>, 3> mixed;
    std::array<std::vector<uint8_t>, 5> rows; // the last ones
};

}

int helpfulEnlargement(const BitImage& image, const Strokes& strokes) {
    const int times = strokes.width < 2.1 ? 3 : strokes.width < 4 || strokes.areSmallLetters ? 2 : 1;
    return std::clamp(largestSide / std::max(image.width, image.height), 1, times);
}

void enlarge(const GreyImage& image, int times, const std::function<void(const uint8_t* row)>& take) {
    WideRows rows(image, times);
    std::vector<uint8_t> row(size_t(image.width) * size_t(times));
    for (int y = 0; y < image.height; ++y) {
        const std::array<const uint8_t*, 5> lines = rows.around(y);
        for (const Weights& weights : weightsFor(times)) {
            mix(lines, weights, row.data(), int(row.size()));
            take(row.data());
        }
    }
}

}
