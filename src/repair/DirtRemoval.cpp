#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "repair/LetterSurroundings.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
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

    // Dots of leaders and frames lie in rows. Dirt lies anywhere.
    bool areDirt() const {
        constexpr int mostSparse = 8; // letters' heights from one to the next
        constexpr int64_t fewest = 8; // the stops of a short text may stand apart
        const int64_t room = int64_t(reach) * reach / 4;
        return outside * mostSparse * mostSparse * room >= surroundings.areaOutside() && outside >= fewest &&
               2 * inRows() < outside;
    }

    // Full stops and the crumbs of letters may be as large as the dirt.
    bool arePrint(const Box& speck) const {
        const int64_t atLetters = int64_t(boxes.size()) - outside;
        return surroundings.has(speck) && atLetters * surroundings.areaOutside() > outside * surroundings.area();
    }

private:
    // Where others stand, across their row and along it.
    using Places = std::vector<std::pair<int, int>>;

    // How far the next one stands along the row, which may slant a little; 0: there is none so near.
    static int stepToNext(const Places& places, int across, int along, int farthest) {
        int step = 0;
        for (int near = across - 1; near <= across + 1; ++near) {
            const auto next = std::ranges::lower_bound(places, std::pair(near, along + 1));
            if (next == places.end() || next->first != near || next->second > along + farthest) continue;
            step = step ? std::min(step, next->second - along) : next->second - along;
        }
        return step;
    }

    // Those outside that another one stands to the right of. In leaders that were typed with blanks, two are more than
    // two letters' heights apart. Upright rows are those of dotted frames, which are close and even.
    int64_t inRows() const {
        Places level, upright;
        for (const Box& box : alike)
            if (!surroundings.has(box)) {
                level.emplace_back(box.top, box.left);
                upright.emplace_back(box.left, box.top);
            }
        std::ranges::sort(level);
        std::ranges::sort(upright);
        const auto isOfFrame = [&](const Box& box) {
            const int step = stepToNext(upright, box.left, box.top, 3 * sideOf(box));
            return step && std::abs(stepToNext(upright, box.left, box.top + step, 3 * sideOf(box)) - step) <= 1;
        };
        return std::ranges::count_if(boxes, [&](const Box& box) {
            return !surroundings.has(box) && (stepToNext(level, box.top, box.left, 3 * reach / 2) || isOfFrame(box));
        });
    }

    const Pieces &boxes, &alike;
    const LetterSurroundings& surroundings;
    int reach;
    int64_t outside = std::ranges::count_if(boxes, [&](const Box& box) { return !surroundings.has(box); });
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
        const Specks specks(bySide[side], alike, surroundings, height);
        if (!specks.areDirt()) continue;
        if (!result) result = image;
        for (const Box& speck : bySide[side])
            if (!specks.arePrint(speck)) clear(*result, speck);
    }
    return result;
}
