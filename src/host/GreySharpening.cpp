/*
 * Tells drawn images from scans, smooths grey images and sharpens them in place. Sharpening
 * compares each pixel with the mean of the 7 by 7 pixels around it. Sums of seven rows for each
 * column go along from row to row: one row is added below, the row is sharpened, and one is taken
 * away above. As that one has been sharpened by then, copies keep the old values.
 */
#include "host/GreySharpening.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace hostara {

namespace {

constexpr int reach = 3, side = 2 * reach + 1, area = side * side; // about a stroke on each side

// `columns` holds the sums of the pixels above and below, from `reach` before the first pixel on.
void sharpenRow(uint8_t* __restrict pixels, const uint16_t* columns, const uint8_t* ground, int width, int grain) {
    // All fits in 16 bits: a sum is at most 49 * 255 = 12495, and a grain of up to 255 adds no
    // more than that.
    const int16_t ofGrain = int16_t(area * grain);
    // Multiplying by 1337 and dropping 16 bits divides by 49 without a division. A pixel of 200
    // with a mean of 180 is 980 apart, and 980 * 2674 >> 16 makes it 39 lighter.
    constexpr int16_t once = 65536 / area, twice = 2 * once;
    for (int x = 0; x < width; ++x) {
        int16_t around = 0;
        for (int k = 0; k < side; ++k) around = int16_t(around + columns[x + k]);
        const int16_t apart = int16_t(area * pixels[x] - around);
        const int16_t lighter = std::max<int16_t>(apart, 0), deeper = std::min<int16_t>(int16_t(apart + ofGrain), 0);
        // A pixel gets darker only when it is below 95% of its ground, and only by what exceeds
        // the grain.
        const int16_t darker = int16_t(20 * pixels[x]) < int16_t(19 * ground[x]) ? deeper : 0;
        const int16_t by = int16_t(int16_t(lighter * twice >> 16) + int16_t(darker * once >> 16));
        pixels[x] = uint8_t(std::clamp<int16_t>(int16_t(pixels[x] + by), 0, 255));
    }
}

// The mean of each pixel and those one step before and behind it. The first and the last ones stay.
void smoothAlong(size_t step, const std::vector<uint8_t>& pixels, uint8_t* __restrict means) {
    // The maximum keeps the unsigned difference from wrapping when there are fewer pixels than a
    // step.
    for (size_t i = step, end = std::max(pixels.size(), step) - step; i < end; ++i)
        means[i] = uint8_t((pixels[i - step] + 2 * pixels[i] + pixels[i + step] + 2) / 4);
}

}

bool isDrawn(const GreyImage& image) {
    constexpr int step = 7, apart = 3, little = 8, much = 60;
    int64_t alike = 0, edges = 0;
    for (int y = 0; y < image.height; y += step) {
        const uint8_t* row = &image.pixels[size_t(y) * size_t(image.width)];
        for (int x = apart; x < image.width; x += step) {
            const int difference = std::abs(row[x] - row[x - apart]);
            alike += difference > 0 && difference <= little;
            edges += difference > much;
        }
    }
    // An even image has neither kind of difference and does not count as drawn, since 0 < 0 is
    // false.
    return 4 * alike < edges;
}

void smooth(GreyImage& image, int distance) {
    for (const size_t step : {size_t(distance), size_t(distance) * size_t(image.width)}) {
        const std::vector<uint8_t> before = image.pixels;
        inFastestForm([&] { smoothAlong(step, before, image.pixels.data()); });
    }
}

void sharpen(GreyImage& image, const PrintLevels& levels, int grain) {
    const int width = image.width, height = image.height;
    std::vector<uint16_t> columns(size_t(width + 2 * reach));
    std::vector<uint8_t> ground(static_cast<size_t>(width));
    const auto change = [&](const uint8_t* row, int16_t sign) {
        inFastestForm([=, sums = columns.data() + reach] {
            for (int x = 0; x < width; ++x) sums[x] = uint16_t(sums[x] + sign * row[x]);
        });
    };
    const auto row = [&](int y) { return &image.pixels[size_t(std::min(y, height - 1)) * size_t(width)]; };
    const std::vector<uint8_t> last(row(height - 1), row(height - 1) + width);
    std::array<std::vector<uint8_t>, reach + 1> before; // the rows just passed as they were
    before.fill(std::vector<uint8_t>(row(0), row(0) + width));
    // Row 0 also stands for the three rows above it, so it is added four times here.
    for (int y = -reach; y < reach; ++y) change(row(std::max(y, 0)), 1);
    for (int y = 0; y < height; ++y) {
        // Must come before sharpening. Four copies reach from row y - 3 to row y.
        std::copy_n(row(y), width, before[size_t(y) % before.size()].begin());
        change(y + reach < height ? row(y + reach) : last.data(), 1);
        std::fill_n(columns.begin(), reach, columns[reach]);
        std::fill_n(columns.end() - reach, reach, columns[size_t(width + reach - 1)]);
        levels.groundsOfRow(y, ground);
        inFastestForm([&] { sharpenRow(row(y), columns.data(), ground.data(), width, grain); });
        change(before[size_t(std::max(y - reach, 0)) % before.size()].data(), -1);
    }
}

}
