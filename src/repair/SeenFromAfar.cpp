/*
 * Blurs black and white into greys, 0 for white and 255 for black, and compares them on the ground
 * alone. One function takes the median grey of each band of rows as usual and marks what is
 * clearly lighter or darker. The other finds for each row the range of greys that most pixels
 * share. Both read the blurred image at the ground's coordinates, so the ground must not be larger
 * than the ink.
 */
#include "repair/SeenFromAfar.h"

#include "host/GreySharpening.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/ImageSteps.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numeric>

using hostara::GreyImage;

namespace {

GreyImage blurred(const Bitmap& ink, double distance) {
    const size_t width = size_t(ink.width);
    GreyImage image{ink.width, ink.height, std::vector<uint8_t>(width * size_t(ink.height))};
    for (int y = 0; y < ink.height; ++y)
        forEachRun(ink.row(y), ink.width, [&](int first, int last) {
            std::fill_n(&image.pixels[size_t(y) * width + size_t(first)], last - first + 1, 255);
        });
    // Four rounds blur as much as one over twice the distance.
    double rounds = distance * distance / 7;
    // A round with a larger step counts as its square, which saves rounds. Distance 14 needs 28:
    // steps 1, 2, 4, 2, 1, 1, 1 give 1 + 4 + 16 + 4 + 3. The step doubles while the rest allows
    // it, and halves when its square would exceed the rest.
    for (int step = 1; rounds > 0;) {
        hostara::smooth(image, step);
        rounds -= step * step;
        if (4 * step * step <= rounds)
            step *= 2;
        else if (step * step > rounds)
            step = std::max(step / 2, 1);
    }
    return image;
}

// Calls with the place and the grey of each pixel of the ground in those rows.
template<class Use>
void forEachPixel(const GreyImage& image, const Bitmap& ground, int top, int height, const Use& use) {
    for (int y = top; y < std::min(top + height, ground.height); ++y)
        forEachRun(ground.row(y), ground.width, [&](int first, int last) {
            for (int x = first; x <= last; ++x) use(x, y, image.pixels[size_t(y) * size_t(image.width) + size_t(x)]);
        });
}

using GreyCounts = std::array<int, 256>; // of the pixels of each grey

GreyCounts countGreys(const GreyImage& image, const Bitmap& ground, int top, int height) {
    GreyCounts counts{};
    forEachPixel(image, ground, top, height, [&](int, int, int grey) { ++counts[size_t(grey)]; });
    return counts;
}

int medianGrey(const GreyCounts& counts) {
    const int pixels = std::accumulate(counts.begin(), counts.end(), 0);
    // Without pixels the sum below would stay at 0 and the loop would run past the last grey.
    if (!pixels) return 0;
    int grey = 0;
    for (int upTo = counts[0]; upTo <= pixels / 2; upTo += counts[size_t(grey)]) ++grey;
    return grey;
}

// Letters may fill more of a row than the ground, but with their edges they are of many greys.
int greyOfMost(const GreyCounts& counts) {
    constexpr size_t span = 32;
    // Slides a window of 32 greys over the counts, adding one grey and dropping another. On a tie
    // the lighter window stays. The result is the window's middle, so it runs from 16 to 240, and
    // a row without ground gives 16.
    int pixels = std::accumulate(counts.begin(), counts.begin() + span, 0), most = pixels;
    size_t first = 0;
    for (size_t end = span; end < counts.size(); ++end) {
        pixels += counts[end] - counts[end - span];
        if (pixels <= most) continue;
        most = pixels;
        first = end - span + 1;
    }
    return int(first + span / 2);
}

}

SeenInk seenFromAfar(const Bitmap& ink, const Bitmap& ground, double distance) {
    constexpr int rows = 20; // bars of several greys may touch
    const GreyImage image = blurred(ink, distance);
    SeenInk seen{.light = blankLike(ink), .dark = blankLike(ink), .black = blankLike(ink)};
    int64_t all = 0, even = 0;
    // Each band has its own usual grey, so a ground that darkens down the page is still measured
    // against its surroundings.
    for (int top = 0; top < ground.height; top += rows) {
        const GreyCounts counts = countGreys(image, ground, top, rows);
        // With a usual grey of 100, halfWay is 77: light is up to 50, dark from 178, black from
        // 218, and 62 to 138 count as even.
        const int usual = medianGrey(counts), halfWay = (255 - usual) / 2;
        for (int grey = 0; grey < 256; ++grey)
            if (std::abs(grey - usual) <= halfWay / 2) even += counts[size_t(grey)];
        forEachPixel(image, ground, top, rows, [&](int x, int y, int grey) {
            if (grey <= usual / 2) Bm_SetBit(seen.light.row(y), x);
            // Black is tested after this return, so its pixels are in dark as well.
            if (grey <= usual + halfWay) return;
            Bm_SetBit(seen.dark.row(y), x);
            if (grey > 255 - halfWay / 2) Bm_SetBit(seen.black.row(y), x);
        });
        all += std::accumulate(counts.begin(), counts.end(), 0);
    }
    // At least 60 per cent of the ground must be near the usual grey of its band. An empty ground
    // counts as even.
    seen.isEven = 10 * even >= 6 * all;
    return seen;
}

std::vector<int> greysOfRows(const Bitmap& ink, const Bitmap& ground, double distance) {
    const GreyImage image = blurred(ink, distance);
    std::vector<int> greys;
    // One entry for each row of the ground, so that the index is the row.
    for (int y = 0; y < ground.height; ++y) greys.push_back(greyOfMost(countGreys(image, ground, y, 1)));
    return greys;
}
