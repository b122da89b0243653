#include "repair/LettersInLines.h"

#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

bool standTogether(const Box& piece, const Box& next) {
    const int height = Box_Height(piece), tolerance = std::max(height / 6, 1);
    return 3 * Box_Height(next) >= 2 * height && 2 * Box_Height(next) <= 3 * height &&
           (std::abs(next.bottom - piece.bottom) <= tolerance || std::abs(next.top - piece.top) <= tolerance);
}

// In order by band, and from left to right within it: a page of noise has thousands of pieces below each other.
constexpr int bandHeight = 64;
std::pair<int, int> placeOf(const Box& piece) { return {piece.top / bandHeight, piece.left}; }

int countInLines(std::vector<Box> boxes, int leastShare) {
    const PiecesOfLines pieces(std::move(boxes));
    int count = 0;
    int64_t size = 0, sizeInLines = 0; // so that leaders do not outweigh letters
    for (const Box& piece : pieces.boxes) {
        const bool isInLine = pieces.nextOf(piece, Box_Height(piece));
        const int64_t square = int64_t(Box_Height(piece)) * Box_Height(piece);
        count += isInLine;
        size += square;
        sizeInLines += isInLine ? square : 0;
    }
    return 100 * sizeInLines > leastShare * size ? count : 0;
}

} // namespace

PiecesOfLines::PiecesOfLines(std::vector<Box> pieces) : boxes(std::move(pieces)) {
    std::ranges::sort(boxes, {}, placeOf);
}

const Box* PiecesOfLines::nextOf(const Box& piece, int reach) const {
    const int height = Box_Height(piece);
    for (int band = std::max(piece.top - height, 0) / bandHeight; band <= (piece.top + height) / bandHeight; ++band) {
        const auto first = std::ranges::upper_bound(boxes, std::pair(band, piece.right), {}, placeOf);
        const auto last = std::ranges::lower_bound(boxes, std::pair(band, piece.right + reach), {}, placeOf);
        const auto next = std::find_if(first, last, [&](const Box& other) { return standTogether(piece, other); });
        if (next != last) return &*next;
    }
    return nullptr;
}

LettersInLines findLettersInLines(const Bitmap& page, int dpi, Print print, int leastShare) {
    const int lowest = dpi / 50, highest = dpi / 2;
    const auto isLetter = [&](const FoundComponent& found) {
        return std::max(found.width, found.height) <= highest && 5 * found.pixels > int64_t(found.width) * found.height;
    };
    const CcrObject found =
        Ccr_CreateFromBitmap(page, {.filter = isLetter, .minHeight = lowest, .ofGaps = print == Print::Light});
    std::vector<Box> across, down; // the way that lines run is always from left to right
    for (const CcrComponent& piece : found.components) {
        const Box box = boxOf(piece);
        across.push_back(box);
        down.push_back({.left = box.top, .top = box.left, .right = box.bottom, .bottom = box.right});
    }
    return {countInLines(std::move(across), leastShare), countInLines(std::move(down), leastShare)};
}
