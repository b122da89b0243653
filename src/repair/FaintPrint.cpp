#include "imaging/Median.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/LetterSurroundings.h"
#include "repair/LettersInLines.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

using hostara::BitImage;

namespace {

// As the dots of a screen behind the text are. Of the specks of small worn letters only the exact size tells it.
bool areAlike(const std::vector<Box>& pieces) {
    if (pieces.empty()) return false;
    const int width = medianOf(pieces, Box_Width), height = medianOf(pieces, Box_Height);
    const auto isUsual = [=](const Box& piece) {
        return std::abs(Box_Width(piece) - width) <= width / 3 && std::abs(Box_Height(piece) - height) <= height / 3;
    };
    return 10 * std::ranges::count_if(pieces, isUsual) > 6 * ptrdiff_t(pieces.size());
}

// Large ones have half a letter's height or more.
struct Pieces {
    std::vector<Box> large, small;
};

Pieces piecesOf(const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    Pieces pieces;
    for (const std::vector<Box>* boxes : {&letters.boxes, &letters.marks})
        for (const Box& box : *boxes) (2 * Box_Height(box) < height ? pieces.small : pieces.large).push_back(box);
    return pieces;
}

// Whether there are more than so many small pieces for 100 large ones
bool areMany(size_t small, const Pieces& pieces, size_t most) { return 100 * small > most * pieces.large.size(); }

// Whole letters have fewer, points and all.
constexpr size_t mostOfWhole = 60;

// None when few are small, or when these are none of letters. Points and parts of broken letters lie at letters, dirt
// lies elsewhere too.
std::optional<Pieces> piecesOfLetters(const PrintedLetters& letters, const BitImage& image, size_t most) {
    constexpr size_t fewest = 50;
    Pieces pieces = piecesOf(letters);
    if (pieces.large.size() < fewest || !areMany(pieces.small.size(), pieces, most)) return std::nullopt;
    const LetterSurroundings surroundings(letters, image);
    const auto isOutside = [&](const Box& piece) { return !surroundings.has(piece); };
    const auto outside = int64_t(std::erase_if(pieces.small, isOutside)), inside = int64_t(pieces.small.size());
    if (inside * surroundings.areaOutside() <= 3 * outside * surroundings.area()) return std::nullopt;
    // Small letters beside those of a headline are higher than crumbs.
    if (3 * medianOf(pieces.small, Box_Height) > usualHeight(letters)) return std::nullopt;
    if (areAlike(pieces.small) || !areMany(pieces.small.size(), pieces, most)) return std::nullopt;
    return pieces;
}

// Points and commas begin near the foot of the letter before them. Numbers have many.
size_t withoutPoints(const Pieces& pieces, int letterHeight) {
    std::vector<std::pair<int, int>> feet; // row and last column
    for (const Box& letter : pieces.large) feet.emplace_back(letter.bottom, letter.right);
    std::ranges::sort(feet);
    const auto isPoint = [&](const Box& piece) {
        for (int row = piece.top - letterHeight / 3; row <= piece.top + letterHeight / 3; ++row) {
            const auto foot = std::ranges::lower_bound(feet, std::pair(row, piece.left - letterHeight));
            if (foot != feet.end() && foot->first == row && foot->second <= piece.left) return true;
        }
        return false;
    };
    return pieces.small.size() - size_t(std::ranges::count_if(pieces.small, isPoint));
}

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

bool areBroken(const Pieces& letters) { return areMany(letters.small.size(), letters, mostOfWhole); }

// Whole letters stand beside one of like height, but broken ones often don't. The small pieces are dots then, or the
// grain of a photo.
bool areWhole(std::vector<Box> letters) {
    const PiecesOfLines pieces(std::move(letters));
    const auto isInLine = [&](const Box& letter) { return pieces.nextOf(letter, Box_Height(letter)); };
    return 2 * std::ranges::count_if(pieces.boxes, isInLine) > std::ssize(pieces.boxes);
}

// With wider strokes, pieces of letters join these or make letters together. Dirt does neither, however close it lies.
bool isDirt(const Pieces& before, const Pieces& after) {
    return 2 * after.small.size() > before.small.size() && after.large.size() <= before.large.size();
}

}

bool lacksThinStrokes(const BitImage& image, const PrintedLetters& letters) {
    constexpr size_t most = 25; // without points: 22 where half of the vowels have accents
    const std::optional<Pieces> pieces = piecesOfLetters(letters, image, most);
    if (!pieces || !areMany(withoutPoints(*pieces, usualHeight(letters)), *pieces, most)) return false;
    BitImage wider = dilated(image, FixedElement::Square3);
    return !areBroken(piecesOf(findLetters(wider))); // else more is missing
}

std::optional<BitImage> withStrongerPrint(const BitImage& image, const PrintedLetters& letters) {
    if (!piecesOfLetters(letters, image, mostOfWhole)) return std::nullopt;
    const Pieces before = piecesOf(letters);
    if (areWhole(before.large)) return std::nullopt;
    for (const FixedElement element : {FixedElement::Rounded4x4, FixedElement::Square3, FixedElement::Cross3}) {
        std::optional<BitImage> wider = widened(image, element);
        if (!wider) continue;
        const Pieces after = piecesOf(findLetters(*wider));
        if (isDirt(before, after)) return std::nullopt;
        std::optional<BitImage> widest = areBroken(after) ? widened(image, FixedElement::Disc6) : std::nullopt;
        return widest ? widest : wider;
    }
    return std::nullopt;
}
