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
        return std::abs(Box_Width(piece) - width) <= width / 3 && std::abs(Box_Height(piece) - height) <= height / 3;
    };
    return 10 * std::ranges::count_if(pieces, isUsual) > 6 * ptrdiff_t(pieces.size());
}

// Whole letters have few small pieces among them: dots and commas. Dirt lies elsewhere too.
bool isBroken(const PrintedLetters& letters, const BitImage& image) {
    constexpr int fewest = 50;
    const LetterSurroundings surroundings(letters, image);
    const int height = usualHeight(letters);
    std::vector<Box> smallOnes;
    int64_t large = 0, outside = 0;
    for (const std::vector<Box>* pieces : {&letters.boxes, &letters.marks})
        for (const Box& piece : *pieces)
            if (2 * Box_Height(piece) < height && surroundings.has(piece))
                smallOnes.push_back(piece);
            else
                ++(2 * Box_Height(piece) >= height ? large : outside);
    const int64_t small = int64_t(smallOnes.size());
    return large >= fewest && 5 * small > 3 * large &&
           small * surroundings.areaOutside() > 3 * outside * surroundings.area() && !areAlike(smallOnes);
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

}

std::optional<BitImage> withStrongerPrint(const BitImage& image, const PrintedLetters& letters) {
    if (!isBroken(letters, image)) return std::nullopt;
    for (const FixedElement element : {FixedElement::Rounded4x4, FixedElement::Square3, FixedElement::Cross3}) {
        BitImage stronger = dilated(image, element);
        if (!joinsLetters(findLetters(stronger))) return stronger;
    }
    return std::nullopt;
}
