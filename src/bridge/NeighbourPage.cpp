#include "bridge/NeighbourPage.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <vector>

using hostara::BitImage;

namespace {

// The edge of the image cuts its lines off, and the inner margins of both pages part it from the text. The column where
// it ends, counted from that edge; 0: there is none. The boxes lie as if it were the left edge.
int endOfNeighbour(std::vector<Box> letters, int width, int height) {
    constexpr ptrdiff_t fewestLines = 4;
    const int widest = width / 6, lane = 3 * height, margin = 2 * height; // a cut-out has no margins of its own
    std::ranges::sort(letters, {}, &Box::left);
    int end = 0, right = 0;
    for (const Box& letter : letters) {
        if (end == 0 && letter.left - right > lane) end = (letter.left + right) / 2;
        right = std::max(right, letter.right);
    }
    if (end == 0 || end > widest || width - right < margin) return 0;
    std::erase_if(letters, [=](const Box& letter) { return letter.left > end; });
    std::ranges::sort(letters, {}, &Box::top);
    std::vector<bool> areCut; // line by line
    int bottom = -1;
    for (const Box& letter : letters) {
        if (letter.top > bottom) areCut.push_back(false);
        if (letter.left <= height / 8) areCut.back() = true;
        bottom = std::max(bottom, letter.bottom);
    }
    const auto cutLines = std::ranges::count(areCut, true);
    return cutLines >= fewestLines && 3 * cutLines > std::ssize(areCut) ? end : 0;
}

}

std::optional<BitImage> withoutNeighbourPage(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    if (height == 0) return std::nullopt;
    std::vector<Box> fromLeft, fromRight;
    for (const Box& box : letters.boxes) {
        if (2 * Box_Height(box) < height) continue;
        fromLeft.push_back(box);
        fromRight.push_back({.left = image.width - 1 - box.right,
                             .top = box.top,
                             .right = image.width - 1 - box.left,
                             .bottom = box.bottom});
    }
    const int left = endOfNeighbour(std::move(fromLeft), image.width, height),
              right = endOfNeighbour(std::move(fromRight), image.width, height);
    if (left == 0 && right == 0) return std::nullopt;
    BitImage result = image;
    for (int y = 0; y < image.height; ++y) {
        uint8_t* const row = &result.rows[size_t(y) * size_t(image.bytesPerRow)];
        if (left > 0) Bm_ClearBitRange(row, 0, left);
        if (right > 0) Bm_ClearBitRange(row, image.width - 1 - right, image.width - 1);
    }
    return result;
}
