#include "repair/PrintedLetters.h"

#include "imaging/Median.h"
#include "imaging/components/PagePieces.h"
#include "imaging/rects/BoxSize.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iterator>
#include <numeric>

namespace {

constexpr int lowest = 5, tallest = 200;

// Where many pieces stand alone, these are specks: letters stand in lines, and specks do by chance. As many stand so
// next to a place a little lower. No piece is a letter when those in lines are a small part of the ink.
void setSpecksAside(PrintedLetters& letters) {
    constexpr size_t fewest = 1000, leastInLines = 25; // per cent: clean print has 80, faded print far less
    if (letters.boxes.size() + letters.marks.size() < fewest) return;
    const PiecesOfLines pieces(letters.boxes);
    std::vector<bool> isInLine(pieces.boxes.size());
    size_t byChance = 0;
    for (size_t i = 0; i < isInLine.size(); ++i) {
        const Box& piece = pieces.boxes[i];
        if (const Box* next = pieces.nextOf(piece, 2 * Box_Height(piece)))
            isInLine[i] = isInLine[size_t(next - pieces.boxes.data())] = true;
        const Box lower = movedBy(piece, 0, std::max(Box_Height(piece) / 2, 3));
        byChance += pieces.nextOf(lower, 2 * Box_Height(piece)) != nullptr;
    }
    const size_t inLines = size_t(std::ranges::count(isInLine, true));
    if (100 * inLines > leastInLines * isInLine.size() + 100 * byChance) return;
    letters.boxes.clear();
    int64_t size = 0, sizeInLines = 0;
    for (size_t i = 0; i < isInLine.size(); ++i) {
        const Box& piece = pieces.boxes[i];
        const int64_t square = int64_t(Box_Height(piece)) * Box_Height(piece);
        size += square;
        sizeInLines += isInLine[i] ? square : 0;
        (isInLine[i] ? letters.boxes : letters.marks).push_back(piece);
    }
    if (10 * sizeInLines < 3 * size) letters.boxes.clear();
}

// Letters up to this one have half of the weight.
int middleHeight(const PrintedLetters& letters, auto weightOf) {
    std::array<int64_t, tallest + 1> weights{};
    for (const Box& letter : letters.boxes) {
        const int height = std::min(Box_Height(letter), tallest);
        weights[size_t(height)] += weightOf(height);
    }
    int64_t left = std::accumulate(weights.begin(), weights.end(), int64_t{0}) / 2;
    for (int height = 1; height <= tallest && left > 0; ++height)
        if ((left -= weights[size_t(height)]) <= 0) return height;
    return 0;
}

// Letters as low as these dots or dashes would have many widths. The dashes of frames lie or stand.
bool areDots(const PrintedLetters& letters, int height) {
    std::vector<Box> low;
    std::ranges::copy_if(letters.boxes, std::back_inserter(low),
                         [=](const Box& letter) { return Box_Height(letter) <= height + 1; });
    const int width = medianOf(low, Box_Width), thickness = medianOf(low, Box_Height), slack = std::max(width / 3, 1);
    const auto isUsual = [=](const Box& letter) {
        const auto is = [=](int length, int usual) { return std::abs(length - usual) <= slack; };
        return is(Box_Width(letter), width) || (is(Box_Width(letter), thickness) && is(Box_Height(letter), width));
    };
    return 10 * std::ranges::count_if(low, isUsual) > 9 * std::ssize(low);
}

// The dark ground that a scan shows beside the sheet. No line of a drawing is as thick as letters are high.
bool isBesideSheet(const FoundComponent& piece, const hostara::BitImage& image, int letterHeight) {
    const int edges = (piece.left == 0) + (piece.top == 0) + (piece.left + piece.width == image.width) +
                      (piece.top + piece.height == image.height);
    return edges >= 2 && piece.pixels > int64_t(letterHeight) * piece.runCount;
}

}

PrintedLetters findLetters(hostara::BitImage& image) {
    constexpr size_t mostOnAPage = 100000;
    PrintedLetters letters;
    std::vector<FoundComponent> tall;
    const auto collect = [&](const FoundComponent& found) {
        const Box box = boxOf(found);
        if (found.height > tallest) {
            tall.push_back(found);
            return 0;
        }
        if (found.height < lowest) {
            if (letters.marks.size() < mostOnAPage) letters.marks.push_back(box);
            return 0;
        }
        letters.boxes.push_back(box);
        return int(letters.boxes.size() > mostOnAPage);
    };
    const int stopped = forEachPieceOnPage({image.rows.data(), image.bytesPerRow, image.width, image.height}, collect);
    setSpecksAside(letters);
    if (stopped || letters.boxes.empty()) return {};
    const auto middle = letters.boxes.begin() + ptrdiff_t(letters.boxes.size() / 2);
    std::ranges::nth_element(letters.boxes, middle, {}, Box_Height);
    letters.height = areDots(letters, Box_Height(*middle)) ? usualHeight(letters) : Box_Height(*middle);
    for (const FoundComponent& piece : tall)
        if (!isBesideSheet(piece, image, letters.height)) letters.tall.push_back(boxOf(piece));
    return letters;
}

int usualHeight(const PrintedLetters& letters) {
    const int ofHeights = middleHeight(letters, [](int64_t height) { return height; });
    const int ofInk = middleHeight(letters, [](int64_t height) { return height * height; });
    constexpr int fewest = 200; // a headline or the stems of notes are no text
    const auto isHigh = [&](const Box& letter) { return Box_Height(letter) >= ofInk; };
    const bool areSpecks = ofInk > 2 * ofHeights &&
                           (std::ranges::count_if(letters.boxes, isHigh) >= fewest || areDots(letters, ofHeights));
    return areSpecks ? ofInk : ofHeights;
}
