#include "bridge/PrintedLetters.h"

#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

PrintedLetters findLetters(hostara::BitImage& image) {
    constexpr int lowest = 5, tallest = 200;
    constexpr size_t mostOnAPage = 100000;
    PrintedLetters letters;
    const auto collect = [&](const FoundComponent& found) {
        if (found.height > tallest) return 0;
        letters.boxes.push_back({.left = found.left,
                                 .top = found.top,
                                 .right = found.left + found.width - 1,
                                 .bottom = found.top + found.height - 1});
        return int(letters.boxes.size() > mostOnAPage);
    };
    const ImageRows rows{image.rows.data(), image.bytesPerRow, image.width, image.height};
    int stopped = 0;
    Ip_BoundBoxes1(rows, {.connectivity = Connectivity::Eight, .minHeight = lowest}, collect, stopped);
    if (stopped || letters.boxes.empty()) return {};
    const auto middle = letters.boxes.begin() + ptrdiff_t(letters.boxes.size() / 2);
    std::ranges::nth_element(letters.boxes, middle, {}, Box_Height);
    letters.height = Box_Height(*middle);
    return letters;
}
