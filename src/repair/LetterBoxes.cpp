// The boxes of forms that take one letter each.

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <vector>

using hostara::BitImage;

namespace {

// Upright lines at equal distances, and a level one all along their feet. Empty: these are no such boxes. The letters'
// size is their height, in columns. Adds the boxes to the cells, from left to right.
Bitmap linesOfBoxes(const Bitmap& piece, Point corner, int letterSize, std::vector<Box>& cells) {
    const Bitmap upright = openedV(piece, 4 * piece.height / 5);
    std::vector<Box> sides;
    const auto add = [&](const FoundComponent& found) {
        sides.push_back(boxOf(found));
        return 0;
    };
    int stopped = 0;
    Ip_BoundBoxes1(imageRows(upright), {Connectivity::Eight}, add, stopped);
    const int thickest = letterSize / 3 + 1;
    if (sides.size() < 3 || std::ranges::any_of(sides, [&](const Box& side) { return Box_Width(side) > thickest; }))
        return {};
    std::ranges::sort(sides, {}, &Box::left);
    int narrowest = piece.width, widest = 0;
    for (size_t i = 1; i < sides.size(); i++) {
        narrowest = std::min(narrowest, sides[i].left - sides[i - 1].left);
        widest = std::max(widest, sides[i].left - sides[i - 1].left);
    }
    if (5 * narrowest < 4 * letterSize || widest > 3 * letterSize || 4 * widest > 5 * narrowest + 8) return {};
    const Bitmap level = openedH(piece, 4 * narrowest / 5);
    const Bitmap unbroken = openedH(dilatedV(level, 3), 4 * piece.width / 5);
    if (Bm_InkBounds(unbroken).bottom < 3 * piece.height / 4) return {};
    Bitmap lines = common(piece, dilated(united(upright, level), fixedElement(FixedElement::Square3)));
    const bool areAll = 5 * Bm_CountPixels(lines) > 4 * Bm_CountPixels(piece); // joined capitals have more
    if (!areAll) return {};
    for (size_t i = 1; i < sides.size(); i++)
        cells.push_back({.left = corner.x + sides[i - 1].left,
                         .top = corner.y,
                         .right = corner.x + sides[i].left - 1,
                         .bottom = corner.y + piece.height - 1});
    return lines;
}

}

std::optional<BitImage> withoutLetterBoxes(const BitImage& image, const PrintedLetters& letters,
                                           std::vector<Box>& cells) {
    const int height = usualHeight(letters), lowest = 5 * height / 4, highest = 7 * height / 2;
    const auto inColumns = [&](int rows) { // whatever resolution the host gives
        return image.yDpi > 0 ? int(std::min<int64_t>(int64_t(rows) * image.xDpi / image.yDpi, image.width + 1)) : rows;
    };
    const auto mayBeBoxes = [&](const Box& piece) {
        return 4 * Box_Width(piece) >= 5 * inColumns(Box_Height(piece)) && Box_Height(piece) >= lowest &&
               Box_Height(piece) <= highest;
    };
    if (height == 0 ||
        (std::ranges::none_of(letters.boxes, mayBeBoxes) && std::ranges::none_of(letters.tall, mayBeBoxes)))
        return std::nullopt;
    return withPiecesChanged(image, letters, inColumns(2 * lowest), lowest, [&](const CcrComponent& found) {
        if (!mayBeBoxes(boxOf(found))) return Bitmap();
        const Bitmap piece = pieceOf(found),
                     lines = linesOfBoxes(piece, {found.left, found.top}, inColumns(height), cells);
        return lines ? without(piece, lines) : Bitmap();
    });
}
