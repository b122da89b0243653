#include "repair/LettersInLines.h"

#include "imaging/components/ComponentRecords.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

// A piece as seen along one direction in which lines may run
struct Piece {
    int start, end, top, bottom;
    int height() const { return bottom - top + 1; }
};

bool standTogether(const Piece& piece, const Piece& next) {
    const int height = piece.height(), tolerance = std::max(height / 6, 1);
    return 3 * next.height() >= 2 * height && 2 * next.height() <= 3 * height &&
           (std::abs(next.bottom - piece.bottom) <= tolerance || std::abs(next.top - piece.top) <= tolerance);
}

// In order by band, and by their start within it: a page of noise has thousands of pieces below each other.
constexpr int bandHeight = 64;
std::pair<int, int> placeOf(const Piece& piece) { return {piece.top / bandHeight, piece.start}; }

bool isFollowed(const Piece& piece, const std::vector<Piece>& pieces) {
    const int reach = piece.height();
    for (int band = std::max(piece.top - reach, 0) / bandHeight; band <= (piece.top + reach) / bandHeight; ++band) {
        const auto first = std::ranges::upper_bound(pieces, std::pair(band, piece.end), {}, placeOf);
        const auto last = std::ranges::lower_bound(pieces, std::pair(band, piece.end + reach), {}, placeOf);
        if (std::any_of(first, last, [&](const Piece& next) { return standTogether(piece, next); })) return true;
    }
    return false;
}

int countInLines(std::vector<Piece> pieces) {
    std::ranges::sort(pieces, {}, placeOf);
    int count = 0;
    int64_t size = 0, sizeInLines = 0; // so that leaders do not outweigh letters
    for (const Piece& piece : pieces) {
        const bool isInLine = isFollowed(piece, pieces);
        const int64_t square = int64_t(piece.height()) * piece.height();
        count += isInLine;
        size += square;
        sizeInLines += isInLine ? square : 0;
    }
    return 2 * sizeInLines > size ? count : 0;
}

} // namespace

LettersInLines findLettersInLines(const Bitmap& page, int dpi, Print print) {
    const int lowest = dpi / 50, highest = dpi / 2;
    const auto isLetter = [&](const FoundComponent& found) {
        return std::max(found.width, found.height) <= highest && 5 * found.pixels > int64_t(found.width) * found.height;
    };
    const CcrObject found =
        Ccr_CreateFromBitmap(page, {.filter = isLetter, .minHeight = lowest, .ofGaps = print == Print::Light});
    std::vector<Piece> across, down;
    for (const CcrComponent& piece : found.components) {
        const int right = piece.left + piece.width - 1, bottom = piece.top + piece.height - 1;
        across.push_back({piece.left, right, piece.top, bottom});
        down.push_back({piece.top, bottom, piece.left, right});
    }
    return {countInLines(std::move(across)), countInLines(std::move(down))};
}
