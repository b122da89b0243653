#include "lines/LineLook.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>

// Of neighbouring letters, 40 in 100 and more end in the same row. Of blots, at most 20 in 100 do.
bool looksLikeNoise(const std::vector<Box>& pieces) {
    constexpr size_t fewest = 12;
    constexpr int leastShare = 25; // in 100
    if (pieces.size() < fewest) return false;
    std::vector<int> heights;
    for (const Box& box : pieces) heights.push_back(Box_Height(box));
    const auto tall = heights.begin() + int(heights.size() * 3 / 4);
    std::ranges::nth_element(heights, tall);
    const int letter = *tall, tolerance = std::max(letter / 12, 1);

    size_t letters = 0, level = 0;
    int before = 0;
    for (const Box& box : pieces) {
        if (2 * Box_Height(box) < letter) continue;
        if (letters++ > 0) level += std::abs(box.bottom - before) <= tolerance;
        before = box.bottom;
    }
    return letters >= fewest && 100 * level < leastShare * (letters - 1);
}
