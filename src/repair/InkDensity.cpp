#include "repair/InkDensity.h"

#include "host/GreySharpening.h"
#include "imaging/bitmap/BitRow.h"

#include <algorithm>

using hostara::GreyImage;

GreyImage inkDensity(const Bitmap& ink, double distance) {
    const size_t width = size_t(ink.width);
    GreyImage density{ink.width, ink.height, std::vector<uint8_t>(width * size_t(ink.height))};
    for (int y = 0; y < ink.height; ++y)
        forEachRun(ink.row(y), ink.width, [&](int first, int last) {
            std::fill_n(&density.pixels[size_t(y) * width + size_t(first)], last - first + 1, 255);
        });
    for (int round = 0; 7 * round < distance * distance; ++round) hostara::smooth(density);
    return density;
}
