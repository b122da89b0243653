/*
 * Judges by the sizes and places of the pieces of ink whether letters are broken, and thickens the
 * print where that helps. Both public functions sort the pieces into large ones, small ones at
 * letters and dirt, and go on only if the small ones belong to letters and are many. One then
 * merely answers whether thin strokes are missing, the other returns a wider image. Each widening
 * is checked by finding the letters anew.
 */
#include "bridge/FaintPrint.h"

#include "bridge/InkParts.h"
#include "bridge/LetterSurroundings.h"
#include "imaging/Median.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

using hostara::BitImage;

namespace {

// The median, so a few blots or joined words do not shift it. The list must not be empty, which
// areAlike sees to.
int usual(const std::vector<Box>& pieces, int (*measure)(const Box&)) {
    std::vector<int> values;
    for (const Box& piece : pieces) values.push_back(measure(piece));
    return medianOf(std::move(values));
}

// As the dots of a screen behind the text are. Of the specks of small worn letters only the exact size tells it.
bool areAlike(const std::vector<Box>& pieces) {
    if (pieces.empty()) return false;
    const int width = usual(pieces, Box_Width), height = usual(pieces, Box_Height);
    const auto isUsual = [=](const Box& piece) {
        // The tolerance is rounded down: a width of 6 allows 2 pixels more or less, a width of 2
        // none. More than 60 percent must fit in both measures.
        return std::abs(Box_Width(piece) - width) <= width / 3 && std::abs(Box_Height(piece) - height) <= height / 3;
    };
    return 10 * std::ranges::count_if(pieces, isUsual) > 6 * ptrdiff_t(pieces.size());
}

// Small pieces lie at letters, be it points or parts of broken ones; dirt lies elsewhere too.
struct Pieces {
    std::vector<Box> large, small;
    bool areOfLetters;
};

// Pieces of at least half the usual height are large. Smaller ones count as small near letters,
// and otherwise only as dirt in the comparison below.
Pieces piecesOf(const PrintedLetters& letters, const BitImage& image) {
    const LetterSurroundings surroundings(letters, image);
    const int height = usualHeight(letters);
    Pieces pieces;
    int64_t outside = 0;
    for (const std::vector<Box>* boxes : {&letters.boxes, &letters.marks})
        for (const Box& box : *boxes)
            if (2 * Box_Height(box) >= height)
                pieces.large.push_back(box);
            else if (surroundings.has(box))
                pieces.small.push_back(box);
            else
                ++outside;
    // Small pieces must lie more than three times as densely at letters as elsewhere. Multiplying
    // crosswise avoids a division by an empty area, and with no area outside the answer is no.
    pieces.areOfLetters =
        int64_t(pieces.small.size()) * surroundings.areaOutside() > 3 * outside * surroundings.area() &&
        !areAlike(pieces.small);
    return pieces;
}

// Whole letters have few small pieces among them.
bool areBroken(const Pieces& pieces, size_t small, size_t percent) {
    constexpr size_t fewest = 50;
    // With 100 large pieces and 25 percent, 26 small ones are needed. Below 50 large ones the
    // share would say little.
    return pieces.large.size() >= fewest && 100 * small > percent * pieces.large.size() && pieces.areOfLetters;
}

// Points and commas begin near the foot of the letter before them. Numbers have many.
size_t withoutPoints(const Pieces& pieces, int letterHeight) {
    // Sorted by row and then by column, which the binary search below relies on.
    std::vector<std::pair<int, int>> feet; // row and last column
    for (const Box& letter : pieces.large) feet.emplace_back(letter.bottom, letter.right);
    std::ranges::sort(feet);
    // Looks for a letter that ends at most one letter height to the left, with its foot within a
    // third of that height from the piece's top. For height 30 and left 200, the letter must end
    // in columns 170 to 200. The first foot found in a row suffices, as later ones lie further
    // right.
    const auto isPoint = [&](const Box& piece) {
        for (int row = piece.top - letterHeight / 3; row <= piece.top + letterHeight / 3; ++row) {
            const auto foot = std::ranges::lower_bound(feet, std::pair(row, piece.left - letterHeight));
            if (foot != feet.end() && foot->first == row && foot->second <= piece.left) return true;
        }
        return false;
    };
    return pieces.small.size() - size_t(std::ranges::count_if(pieces.small, isPoint));
}

// Boxes wider than two letter heights count as joined letters, unless they are flat like dashes.
// Up to 6 in 100 are accepted, as some touch in any print.
bool joinsLetters(const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    const auto isJoined = [&](const Box& box) { return Box_Width(box) > 2 * height && 2 * Box_Height(box) >= height; };
    return 100 * std::ranges::count_if(letters.boxes, isJoined) > 6 * ptrdiff_t(letters.boxes.size());
}

BitImage dilated(const BitImage& image, FixedElement element) {
    const Box page = wholeOf(image);
    BitImage result = image;
    putInk(dilated(inkOf(image, page), fixedElement(element)), page, result);
    return result;
}

// None where that joins letters
std::optional<BitImage> widened(const BitImage& image, FixedElement element) {
    BitImage wider = dilated(image, element);
    if (joinsLetters(findLetters(wider))) return std::nullopt;
    return wider;
}

// Small pieces are too many above three fifths of the large ones: 61 beside 100, but not 60.
bool hasManyCrumbs(BitImage& image) {
    const PrintedLetters letters = findLetters(image);
    const int height = usualHeight(letters);
    int64_t small = 0, large = 0;
    for (const std::vector<Box>* pieces : {&letters.boxes, &letters.marks})
        for (const Box& piece : *pieces) ++(2 * Box_Height(piece) < height ? small : large);
    return 5 * small > 3 * large;
}

}

bool lacksThinStrokes(const BitImage& image, const PrintedLetters& letters) {
    constexpr size_t most = 25; // of 100: 22 where half of the vowels have accents
    const Pieces pieces = piecesOf(letters, image);
    if (!areBroken(pieces, withoutPoints(pieces, usualHeight(letters)), most)) return false;
    // Only a trial whose image is dropped: if one slight widening mends most pieces, just thin
    // strokes were lost.
    BitImage wider = dilated(image, FixedElement::Square3);
    return !hasManyCrumbs(wider); // else more is missing
}

std::optional<BitImage> withStrongerPrint(const BitImage& image, const PrintedLetters& letters) {
    const Pieces pieces = piecesOf(letters, image);
    // Points are counted here too, but the limit of 60 percent is far higher than the one above.
    if (!areBroken(pieces, pieces.small.size(), 60)) return std::nullopt;
    // The first element that joins no letters is used, so their order decides. Each starts from
    // the original image, not from the last attempt.
    for (const FixedElement element : {FixedElement::Rounded4x4, FixedElement::Square3, FixedElement::Cross3}) {
        std::optional<BitImage> wider = widened(image, element);
        if (!wider) continue;
        // If much is still broken, a larger disc is tried on the original. Where that joins
        // letters, the former result stands.
        std::optional<BitImage> widest = hasManyCrumbs(*wider) ? widened(image, FixedElement::Disc6) : std::nullopt;
        return widest ? widest : wider;
    }
    return std::nullopt;
}
