#include "host/StrokeWidth.h"

#include <algorithm>

namespace hostara {

double strokeWidth(const BitImage& image) {
    constexpr int widest = 50, lowestLetter = 5;
    int64_t ink = 0, strokes = 0, pieces = 0, letters = 0;
    std::vector<int> above(size_t(image.width) + 2), rows = above; // so many rows of connected ink end at a pixel
    for (int y = 0; y < image.height; ++y) {
        const uint8_t* row = &image.rows[size_t(y) * size_t(image.bytesPerRow)];
        const auto isInk = [&](int x) { return x < image.width && row[x / 8] >> (7 - x % 8) & 1; };
        std::ranges::fill(rows, 0);
        for (int x = 0; x < image.width; ++x) {
            if (x % 8 == 0 && !row[x / 8]) x += 7;
            if (!isInk(x)) continue;
            const int first = x;
            while (isInk(x)) ++x;
            const int height = 1 + *std::max_element(&above[size_t(first)], &above[size_t(x) + 2]);
            std::fill(&rows[size_t(first) + 1], &rows[size_t(x) + 1], height);
            if (x - first <= widest) ink += x - first, ++strokes;
            pieces += height == 1;
            letters += height == lowestLetter;
        }
        std::swap(above, rows);
    }
    return 10 * letters > pieces ? double(ink) / double(strokes) : widest;
}

}
