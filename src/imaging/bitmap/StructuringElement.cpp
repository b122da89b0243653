/*
 * Makes structuring elements as cells in row order with an origin, from a size or from a text
 * pattern. The fixed elements and the vertical lines are built once, on first use, and handed out
 * by reference from static tables. Elements made by size or from text are returned by value and
 * belong to the caller.
 */
#include "imaging/bitmap/StructuringElement.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

constexpr int numberedElements = 17, longestLine = 39;

Strel block(int width, int height, int originX, int originY) {
    return {width, height, originX, originY, true, std::vector<uint8_t>(width * height, 1)};
}

// In the order of FixedElement.
std::array<Strel, 25> makeFixedElements() {
    return {block(2, 2, 0, 0),
            block(3, 3, 1, 1),
            block(4, 4, 1, 1),
            block(5, 5, 2, 2),
            block(6, 6, 2, 2),
            block(2, 1, 0, 0),
            block(2, 1, 1, 0),
            block(1, 2, 0, 1),
            block(3, 1, 1, 0),
            block(3, 1, 0, 0),
            block(3, 1, 2, 0),
            block(3, 2, 1, 0),
            block(2, 3, 0, 1),
            block(4, 2, 1, 0),
            block(2, 4, 0, 1),
            block(5, 3, 2, 1),
            block(3, 5, 1, 2),
            block(1, 1, 0, 0),
            strelFrom("010/111/010", 1, 1),
            strelFrom("0110/1111/1111/0110", 1, 1),
            strelFrom("001100/011110/111111/111111/011110/001100", 2, 2),
            strelFrom("0110/1111/0110", 1, 1),
            strelFrom("010/111/111/010", 1, 1),
            strelFrom("01/10", 0, 0),
            strelFrom("10/01", 0, 0)};
}

// Up to 21 pixels in steps of one, then of three.
bool lineExists(int length) { return length <= 21 || length % 3 == 0; }

}

Strel strelFrom(const char* cells, int originX, int originY) {
    Strel element{0, 1, originX, originY, true, {}};
    for (char cell : std::string_view(cells)) {
        // A slash stands between rows, not after each, which is why the height starts at 1.
        if (cell == '/')
            ++element.height;
        else
            element.cells.push_back(cell - '0');
    }
    // Rows must be equally long, as the width is just the cells divided by the rows:
    // "0110/1111/0110" has 12 cells in 3 rows, so 4 columns.
    element.width = int(element.cells.size()) / element.height;
    element.isRectangle = std::all_of(element.cells.begin(), element.cells.end(), [](int cell) { return cell == 1; });
    return element;
}

// Halves round down: a width of 4 puts the origin at column 2, whereas Square4 has it at column 1.
Strel blockElement(int width, int height) { return block(width, height, width / 2, height / 2); }

const Strel& fixedElement(FixedElement element) {
    static const auto elements = makeFixedElements();
    return elements.at(int(element));
}

const Strel* Bm_GetStrel(int number) {
    if (number < 0 || number >= numberedElements) return nullptr;
    return &fixedElement(FixedElement(number));
}

const Strel& Bm_VerticalLine(int length) {
    static const auto lines = [] {
        std::array<Strel, longestLine + 1> made;
        for (int height = 1; height <= longestLine; ++height)
            made[height] = {1, height, 0, height / 2, true, std::vector<uint8_t>(height, 1)};
        return made;
    }();
    // The clamp keeps the index inside the table: 50 becomes 39. Then 23 steps down past 22 to 21,
    // while 24 stays because it divides by three.
    length = std::clamp(length, 1, longestLine);
    while (!lineExists(length)) --length;
    return lines[length];
}
