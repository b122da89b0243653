/*
 * Tells evenly spaced type from other type by the distances between the middles of neighbouring
 * letters. The steps of successive lines go into one list, whose median serves as the pitch. The
 * share of steps close to that pitch or to its double decides.
 */
#include "pipeline/text/FixedPitch.h"

#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <span>

namespace {

// From the middle of each letter to that of the next, in half pixels. Wide white is left out.
void addSteps(const Box& line, std::vector<int>& steps) {
    const Bitmap& page = Eng_PageImage();
    const int firstByte = line.left / 8;
    std::vector<uint8_t> columns(size_t(line.right / 8 - firstByte + 1));
    for (int y = line.top; y <= line.bottom; y++)
        std::ranges::transform(columns, std::span(page.row(y) + firstByte, columns.size()), columns.begin(),
                               std::bit_or());
    // Twice the middle of the last run, so that differences come out in half pixels without
    // rounding; 0 until there is one.
    int last = 0;
    forEachRun(columns.data(), 8 * int(columns.size()), [&](int left, int right) {
        if (last && left + right - last <= 4 * heightOf(line)) steps.push_back(left + right - last);
        last = left + right;
    });
}

} // namespace

bool haveFixedPitch(const std::vector<PrintLine>& lines) {
    constexpr size_t fewest = 20, enough = 200;
    constexpr int leastEven = 70; // percent; other type has about half
    std::vector<int> steps;
    for (const PrintLine& line : lines)
        if (steps.size() < enough) addSteps(clipped(Pg_BoxOnPage(line), wholeOf(Eng_PageImage())), steps);
    if (steps.size() < fewest) return false;
    const int pitch = medianOf(steps);
    const auto isEven = [&](int step) {
        // Off by an eighth of the pitch at most, from one pitch or from two: 40 takes 35 to 45 and
        // 75 to 85.
        return 8 * std::min(std::abs(step - pitch), std::abs(step - 2 * pitch)) <= pitch;
    };
    return 100 * std::ranges::count_if(steps, isEven) >= leastEven * std::ssize(steps);
}
