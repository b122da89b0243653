#include "repair/PrintedLetters.h"

#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

constexpr int lowest = 5, tallest = 200;

// Photos are printed as dots, which hang together here and there and then are as tall as small letters.
class SpeckCounts {
public:
    SpeckCounts(int pageWidth, int pageHeight)
        : cellsAcross(pageWidth / cell + 1), counts(size_t(cellsAcross) * size_t(pageHeight / cell + 1)) {}

    void add(int column, int row) { ++counts[placeOf(column, row)]; }
    bool isPicture(const Box& piece) const {
        return Box_Height(piece) <= tallestClump &&
               counts[placeOf(centreColumn(piece), centreRow(piece))] > mostInPrint;
    }

private:
    static constexpr int cell = 64, mostInPrint = 40, tallestClump = 16;
    size_t placeOf(int column, int row) const {
        return size_t(row / cell) * size_t(cellsAcross) + size_t(column / cell);
    }

    int cellsAcross;
    std::vector<int> counts;
};

// Among a mass of specks some stand on each other, and are just high enough for letters.
bool areClumpsOfSpecks(const PrintedLetters& letters) {
    return letters.marks.size() > 10 * letters.boxes.size() && usualHeight(letters) <= 2 * (lowest - 1);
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

}

PrintedLetters findLetters(hostara::BitImage& image) {
    constexpr size_t mostOnAPage = 100000;
    PrintedLetters letters;
    SpeckCounts specks(image.width, image.height);
    const auto collect = [&](const FoundComponent& found) {
        const Box box{.left = found.left,
                      .top = found.top,
                      .right = found.left + found.width - 1,
                      .bottom = found.top + found.height - 1};
        if (found.height > tallest) {
            letters.tall.push_back(box);
            return 0;
        }
        if (found.height < lowest) {
            specks.add(found.left, found.top);
            if (letters.marks.size() < mostOnAPage) letters.marks.push_back(box);
            return 0;
        }
        letters.boxes.push_back(box);
        return int(letters.boxes.size() > mostOnAPage);
    };
    const ImageRows rows{image.rows.data(), image.bytesPerRow, image.width, image.height};
    int stopped = 0;
    Ip_BoundBoxes1(rows, {.connectivity = Connectivity::Eight}, collect, stopped);
    for (std::vector<Box>* pieces : {&letters.boxes, &letters.marks})
        std::erase_if(*pieces, [&](const Box& box) { return specks.isPicture(box); });
    if (stopped || letters.boxes.empty() || areClumpsOfSpecks(letters)) return {};
    const auto middle = letters.boxes.begin() + ptrdiff_t(letters.boxes.size() / 2);
    std::ranges::nth_element(letters.boxes, middle, {}, Box_Height);
    letters.height = Box_Height(*middle);
    return letters;
}

int usualHeight(const PrintedLetters& letters) {
    const int ofHeights = middleHeight(letters, [](int64_t height) { return height; });
    const int ofInk = middleHeight(letters, [](int64_t height) { return height * height; });
    constexpr int fewest = 200; // a headline or the stems of notes are no text
    const auto isHigh = [&](const Box& letter) { return Box_Height(letter) >= ofInk; };
    const bool areSpecks = ofInk > 2 * ofHeights && std::ranges::count_if(letters.boxes, isHigh) >= fewest;
    return areSpecks ? ofInk : ofHeights;
}
