// Check boxes that hang on a ruling of a form, or stand on one.

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <vector>

using hostara::BitImage;

namespace {

// Two uprights, and a level side away from the ruling. No letter has all three.
bool hasOtherSides(const Bitmap& ink, const Box& box, bool hangs) {
    // A box that hangs has the ruling as its top, so the level side looked for is its bottom; for
    // one that stands it is the top.
    return hasUprightSides(ink, box) && hasLevelSide(ink, box, !hangs);
}

// The box gets another level side, further from what is close to the old one.
void setFree(const Box& box, bool isTop, int letterHeight, const BitImage& page, Point corner, Bitmap& piece) {
    // With letters 20 pixels high, 5 white rows are wanted and the new side is 2 rows thick.
    const int white = letterHeight / 5 + 1, thickness = letterHeight / 16 + 1, inwards = isTop ? 1 : -1;
    int row = isTop ? box.top : box.bottom, missing = white;
    // Asks the page, not the piece, as the close ink may belong to another piece. Only the column
    // at the box's centre is looked at.
    const auto isInkBefore = [&](int distance) {
        const int y = corner.y + row - distance * inwards;
        return y >= 0 && y < page.height &&
               Bm_TestBit(&page.rows[size_t(y) * size_t(page.bytesPerRow)], corner.x + centreColumn(box));
    };
    while (missing > 0 && !isInkBefore(white + 1 - missing)) --missing;
    if (missing == 0) return;
    // The old side goes with these rows, and `row` ends where the new one starts.
    for (int i = 0; i < missing; ++i, row += inwards) Bm_ClearBitRange(piece.row(row), box.left, box.right);
    for (int i = 0; i < thickness; ++i, row += inwards) Bm_SetBitRange(piece.row(row), box.left, box.right);
}

// Empty: it has no such boxes. The corner is its place on the page.
Bitmap withFreeBoxes(const Bitmap& piece, int letterHeight, const BitImage& page, Point corner) {
    const int smallest = 4 * letterHeight / 5;
    const Bitmap level = openedH(piece, smallest),
                 rulings = dilatedV(Bm_DropShortRunsH(level, 4 * letterHeight), 3); // their edges may be rough
    // Without level strokes besides the rulings, no box can have a side of its own.
    if (Bm_IsEmpty(without(level, rulings))) return {};
    const Bitmap rest = without(piece, rulings);
    Bitmap result;
    const auto look = [&](const FoundComponent& found) {
        const Box box = boxOf(found);
        // Width and height may differ by a fifth of the larger: 40 by 32 passes, 40 by 31 does
        // not. Boxes more than half full of ink are left out.
        if (found.width > 5 * letterHeight / 2 || 5 * found.height < 4 * found.width ||
            5 * found.width < 4 * found.height || 2 * found.pixels > int64_t(found.width) * found.height)
            return false;
        // The ruling must pass both corners. `rest` lacks the rulings, so they are sought in the
        // row next to the box.
        const auto isAt = [&](int row, bool hangs) {
            return row >= 0 && row < piece.height && Bm_TestPixel(rulings, box.left, row) &&
                   Bm_TestPixel(rulings, box.right, row) && hasOtherSides(rest, box, hangs);
        };
        if (!isAt(box.top - 1, true) && !isAt(box.bottom + 1, false)) return false;
        // Copied at the first box only, so that the result stays empty without one.
        if (!result) result = copyOf(piece);
        // The side away from the ruling may have print close to it, too.
        for (const bool isTop : {true, false}) setFree(box, isTop, letterHeight, page, corner, result);
        return false;
    };
    Ccr_CreateFromBitmap(
        rest, {.connectivity = Connectivity::Eight, .filter = look, .minWidth = smallest, .minHeight = smallest});
    return result;
}

}

std::optional<BitImage> withFreeCheckBoxes(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    if (height == 0) return std::nullopt;
    return withPiecesChanged(image, letters, 4 * height, height, [&](const CcrComponent& found) {
        // Rulings and boxes leave most of their rectangle white: 400 by 100 pixels must hold fewer
        // than 10,000 of ink.
        const bool isOfLines = 4 * found.pixels < int64_t(found.width) * found.height;
        return isOfLines ? withFreeBoxes(pieceOf(found), height, image, {found.left, found.top}) : Bitmap();
    });
}
