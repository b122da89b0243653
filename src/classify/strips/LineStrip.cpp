/*
 * Resamples a piece of ink to a fixed number of rows, and to columns whose width follows from the
 * print. It averages by area in two passes, first down the raster and then along it, and turns the
 * shares of black into greys at the end. The baseline places the rows, while the columns start at
 * the left edge of the ink.
 */
#include "classify/strips/LineStrip.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Calls take(pixel, share) for the pixels below `count` that the stretch covers; shares of a whole stretch add up to 1.
template<class Take> void overStretch(float start, float length, int count, Take take) {
    // What lies outside the pixels gets no share and so counts as white. From 2.5 over a length of
    // 2, pixels 2, 3 and 4 get 0.25, 0.5 and 0.25.
    const float end = start + length;
    for (int pixel = std::max(0, int(start)); pixel < count && float(pixel) < end; ++pixel)
        take(pixel, (std::min(end, float(pixel + 1)) - std::max(start, float(pixel))) / length);
}

}

float LineScale::columnWidth() const {
    constexpr float stripPitch = 12, widest = 1.9F, narrowest = 0.7F;
    return std::clamp(pitch / stripPitch, rowHeight() / widest, rowHeight() / narrowest);
}

LineStrip stripOf(const ByteRaster& ink, float baseline, const LineScale& scale) {
    const float rowHeight = scale.rowHeight(), columnWidth = scale.columnWidth();
    std::vector<std::array<float, stripRows>> columns(size_t(ink.width));
    std::vector<float> row(size_t(ink.width));
    for (int y = 0; y < stripRows; ++y) {
        std::ranges::fill(row, 0.0F);
        overStretch(baseline + float(y - stripRowsAboveBase) * rowHeight, rowHeight, ink.height,
                    [&](int from, float share) {
                        const uint8_t* pixels = ink.row(from);
                        for (size_t x = 0; x < row.size(); ++x) row[x] += share * float(pixels[x]);
                    });
        for (size_t x = 0; x < row.size(); ++x) columns[x][size_t(y)] = row[x];
    }
    // Rounded up to keep the last pixels; the rest of that column stays white.
    LineStrip strip{int(std::ceil(float(ink.width) / columnWidth))};
    strip.greys.resize(size_t(strip.columns) * stripRows);
    for (int x = 0; x < strip.columns; ++x) {
        std::array<float, stripRows> sums{};
        overStretch(float(x) * columnWidth, columnWidth, ink.width, [&](int from, float share) {
            for (size_t y = 0; y < stripRows; ++y) sums[y] += share * columns[size_t(from)][y];
        });
        for (size_t y = 0; y < stripRows; ++y)
            strip.greys[size_t(x) * stripRows + y] = uint8_t(int(sums[y] * stripBlack + 0.5F));
    }
    return strip;
}
