#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "repair/LetterSurroundings.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <span>
#include <utility>

using hostara::BitImage;

namespace {

int sideOf(const Box& piece) { return std::max(Box_Width(piece), Box_Height(piece)); }

using Pieces = std::vector<Box>;

// Pieces of one size, and those that differ by a pixel at most, as the dots of a leader do
class Specks {
public:
    Specks(const Pieces& pieces, const Pieces& nearlyAsLarge, const LetterSurroundings& letters, int letterHeight)
        : boxes(pieces), alike(nearlyAsLarge), surroundings(letters), reach(2 * letterHeight) {}

    // Full stops and the crumbs of letters lie at letters, dots of leaders and frames in rows. Dirt lies anywhere.
    bool areDirt() const {
        constexpr int mostSparse = 8; // letters' heights from one to the next
        constexpr int64_t fewest = 8; // the stops of a short text may stand apart
        const int64_t outside = std::ranges::count_if(boxes, [&](const Box& box) { return !surroundings.has(box); });
        const int64_t atLetters = int64_t(boxes.size()) - outside, room = int64_t(reach) * reach / 4;
        return outside * mostSparse * mostSparse * room >= surroundings.areaOutside() && outside >= fewest &&
               atLetters * surroundings.areaOutside() <= outside * surroundings.area() && 2 * inRows() < outside;
    }

private:
    // Those outside that another one stands to the right of, on a line that may slant a little. In leaders that were
    // typed with blanks, two are more than two letters' heights apart.
    int64_t inRows() const {
        const int farthest = 3 * reach / 2;
        std::vector<std::pair<int, int>> places; // row and column
        for (const Box& box : alike)
            if (!surroundings.has(box)) places.emplace_back(box.top, box.left);
        std::ranges::sort(places);
        return std::ranges::count_if(boxes, [&](const Box& box) {
            if (surroundings.has(box)) return false;
            for (int near = box.top - 1; near <= box.top + 1; ++near) {
                const auto next = std::ranges::lower_bound(places, std::pair(near, box.left + 1));
                if (next != places.end() && next->first == near && next->second <= box.left + farthest) return true;
            }
            return false;
        });
    }

    const Pieces &boxes, &alike;
    const LetterSurroundings& surroundings;
    int reach;
};

void clear(BitImage& image, const Box& box) {
    for (int y = box.top; y <= box.bottom; ++y)
        Bm_ClearBitRange(&image.rows[size_t(y) * size_t(image.bytesPerRow)], box.left, box.right);
}

}

std::optional<BitImage> withoutDirt(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    const int largest = std::min(height, image.yDpi / 7) / 3; // beside large print and bars, small letters are no dirt
    if (largest < 1) return std::nullopt;
    std::vector<Pieces> bySide(size_t(largest) + 2); // with an end on either side
    for (const Pieces* pieces : {&letters.marks, &letters.boxes})
        for (const Box& piece : *pieces)
            if (sideOf(piece) <= largest) bySide[size_t(sideOf(piece))].push_back(piece);
    const LetterSurroundings surroundings(letters, image);
    std::optional<BitImage> result;
    for (size_t side = 1; side + 1 < bySide.size(); ++side) {
        Pieces alike;
        for (const Pieces& pieces : std::span(bySide).subspan(side - 1, 3))
            alike.insert(alike.end(), pieces.begin(), pieces.end());
        if (!Specks(bySide[side], alike, surroundings, height).areDirt()) continue;
        if (!result) result = image;
        for (const Box& speck : bySide[side]) clear(*result, speck);
    }
    return result;
}
