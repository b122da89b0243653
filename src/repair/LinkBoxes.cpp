// The boxes that documents draw around links.

#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <vector>

using hostara::BitImage;

namespace {

// From the first to the last place with ink
std::span<const int> inkOf(const std::vector<int>& places) {
    const auto isInk = [](int pixels) { return pixels > 0; };
    const auto first = std::ranges::find_if(places, isInk);
    // The search from the back ends at `first`, so places without ink give an empty span at the
    // end of the vector.
    return {first, std::find_if(places.rbegin(), std::make_reverse_iterator(first), isInk).base()};
}

Box withoutRim(const Box& cell, int letterHeight) { return grownBy(cell, -letterHeight / 8); } // lines may be rough

// Cells leave more white beside most of their texts, and check boxes hold one mark and are as wide as high.
bool isAroundWord(const Bitmap& ink, const Box& cell, int letterHeight) {
    const Box inner = withoutRim(cell, letterHeight);
    const std::vector<int> columns = Bm_ColumnPixelCounts(ink, inner), rows = Bm_RowPixelCounts(ink, inner);
    const std::span<const int> across = inkOf(columns), down = inkOf(rows);
    const ptrdiff_t before = across.data() - columns.data(), behind = std::ssize(columns) - before - std::ssize(across);
    // With letters 30 high, at most 7 white columns may lie on either side, and the ink must span
    // at least 15 rows, with some in the middle one. As the height is above 0, a cell without ink
    // fails before `down` is indexed. A cell that is not clearly higher than wide also needs a
    // white column within its ink, as between two letters.
    return 5 * std::max(before, behind) <= letterHeight + 5 && 2 * std::ssize(down) >= letterHeight &&
           down[down.size() / 2] > 0 &&
           (6 * Box_Width(cell) < 5 * Box_Height(cell) || std::ranges::find(across, 0) != across.end());
}

// Letters that touch them stay whole. Empty: the piece is no such box, or has other lines, too.
Bitmap sidesOfBoxes(const Bitmap& piece, const Bitmap& ink, int letterHeight) {
    const int thickest = letterHeight / 4 + 1, narrowest = 4 * letterHeight / 5, lowest = 9 * letterHeight / 10;
    const Bitmap lines = longRuns(piece, narrowest, letterHeight);
    Bitmap around = blankLike(piece), within = blankLike(piece);
    bool areBoxes = true;
    // Works through what it captures; the gaps themselves are not kept. Those that reach the edge
    // of the piece are the ground around the boxes, and are not judged. A single inner gap that
    // holds no word, or is three letters high, rejects the whole piece.
    const auto look = [&](const FoundComponent& gap) {
        const Box cell = boxOf(gap);
        if (cell.left == 0 || cell.top == 0 || cell.right == piece.width - 1 || cell.bottom == piece.height - 1)
            return false;
        areBoxes = areBoxes && gap.height < 3 * letterHeight && isAroundWord(ink, cell, letterHeight);
        fill(around, grownBy(cell, thickest));
        fill(within, withoutRim(cell, letterHeight));
        return false;
    };
    Ccr_CreateFromBitmap(lines, {.filter = look, .minHeight = lowest, .ofGaps = true});
    if (!areBoxes) return {};
    // Only line pixels near a cell and outside its inner part count as sides. Of 1000 pixels of
    // lines, more than 750 must be such. Without any cell there are none, and the strict
    // comparison gives the empty bitmap.
    Bitmap sides = without(common(lines, around), within);
    return 4 * Bm_CountPixels(sides) > 3 * Bm_CountPixels(lines) ? std::move(sides) : Bitmap();
}

}

std::optional<BitImage> withoutLinkBoxes(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    if (height == 0) return std::nullopt;
    std::vector<Box> fromTop = letters.boxes, mayBeBoxes;
    std::ranges::sort(fromTop, {}, &Box::top);
    const auto collect = [&](const Box& piece) {
        if (Box_Height(piece) <= height || 5 * Box_Width(piece) < 4 * height) return;
        const auto isInside = [inner = grownBy(piece, -1), height](const Box& letter) {
            return Box_Contains(inner, letter) && 2 * Box_Height(letter) >= height;
        };
        // Sorting by upper edge lets two binary searches pick the letters that begin between the
        // piece's top and bottom; only these are tested.
        const auto first = std::ranges::upper_bound(fromTop, piece.top, {}, &Box::top),
                   last = std::ranges::lower_bound(fromTop, piece.bottom, {}, &Box::top);
        if (std::any_of(first, last, isInside)) mayBeBoxes.push_back(piece);
    };
    std::ranges::for_each(letters.boxes, collect);
    std::ranges::for_each(letters.tall, collect);
    std::optional<BitImage> result;
    for (const Box& place : mayBeBoxes) {
        const Box box = wholeBytes(place, image);
        const Bitmap ink = inkOf(image, box);
        // Only parts at least as large as the candidate are painted, so smaller letters within the
        // box are in `ink` but not in `piece`.
        const CcrObject found = Ccr_CreateFromBitmap(ink, {.connectivity = Connectivity::Eight,
                                                           .keepsRuns = true,
                                                           .minWidth = Box_Width(place),
                                                           .minHeight = Box_Height(place)});
        Bitmap piece = blankLike(ink);
        for (const CcrComponent& component : found.components) Ccr_PaintComponent(component, piece, PaintAt::OwnPlace);
        const Bitmap sides = sidesOfBoxes(piece, ink, height);
        if (!sides) continue;
        if (!result) result = image;
        // Reads from the result, not from `ink`: places may overlap, and sides taken out before
        // would come back.
        putInk(without(inkOf(*result, box), sides), box, *result);
    }
    return result;
}
