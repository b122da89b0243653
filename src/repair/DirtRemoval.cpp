#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "repair/LetterSurroundings.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <utility>

using hostara::BitImage;

namespace {

int sideOf(const Box& piece) { return std::max(Box_Width(piece), Box_Height(piece)); }

// Pieces of one size
class Specks {
public:
    Specks(std::vector<Box> pieces, const LetterSurroundings& letters, int letterHeight)
        : boxes(std::move(pieces)), surroundings(letters), reach(2 * letterHeight) {
        for (const Box& box : boxes)
            if (!surroundings.has(box)) outside.emplace_back(box.top, box.left);
        std::ranges::sort(outside);
    }

    // Dots of leaders and frames lie in rows. Dirt lies anywhere.
    bool areScattered() const {
        constexpr int mostSparse = 8; // letters' heights from one to the next
        constexpr int64_t fewest = 8; // the stops of a short text may stand apart
        const int64_t count = int64_t(outside.size()), room = int64_t(reach) * reach / 4;
        return count * mostSparse * mostSparse * room >= surroundings.areaOutside() && count >= fewest &&
               2 * std::ranges::count_if(outside, [&](const Place& place) { return isInRow(place); }) < count;
    }

    // As full stops and the crumbs of letters do. Of dirt, fewer are seen there: letters hide some.
    bool lieAtLetters() const {
        const int64_t count = int64_t(outside.size()), atLetters = int64_t(boxes.size()) - count;
        return 10 * atLetters * surroundings.areaOutside() > 9 * count * surroundings.area();
    }

    bool isDirt(const Box& box) const { return !surroundings.has(box) || !lieAtLetters(); }

    std::vector<Box> boxes;

private:
    using Place = std::pair<int, int>; // row and column

    // Whether another one stands to the right, on a line that may slant a little
    bool isInRow(const Place& place) const {
        const auto [row, column] = place;
        for (int near = row - 1; near <= row + 1; ++near) {
            const auto next = std::ranges::lower_bound(outside, Place(near, column + 1));
            if (next != outside.end() && next->first == near && next->second <= column + reach) return true;
        }
        return false;
    }

    const LetterSurroundings& surroundings;
    int reach;
    std::vector<Place> outside;
};

void clear(BitImage& image, const Box& box) {
    for (int y = box.top; y <= box.bottom; ++y)
        Bm_ClearBitRange(&image.rows[size_t(y) * size_t(image.bytesPerRow)], box.left, box.right);
}

}

std::optional<BitImage> withoutDirt(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    const bool areMost = letters.marks.size() > letters.boxes.size();
    // Beside large print and bars, small letters are no dirt.
    const int largest = std::min(height, image.yDpi / 7) / (areMost ? 2 : 3);
    if (largest < 1) return std::nullopt;
    std::vector<std::vector<Box>> bySide(size_t(largest) + 1);
    for (const std::vector<Box>* pieces : {&letters.marks, &letters.boxes})
        for (const Box& piece : *pieces)
            if (sideOf(piece) <= largest) bySide[size_t(sideOf(piece))].push_back(piece);
    const LetterSurroundings surroundings(letters, image);
    std::optional<BitImage> result;
    for (std::vector<Box>& pieces : bySide) {
        const Specks specks(std::move(pieces), surroundings, height);
        if ((specks.lieAtLetters() && !areMost) || !specks.areScattered()) continue;
        if (!result) result = image;
        for (const Box& speck : specks.boxes)
            if (specks.isDirt(speck)) clear(*result, speck);
    }
    return result;
}
