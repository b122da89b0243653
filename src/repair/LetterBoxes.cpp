// The boxes of forms that take one letter each.

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <vector>

using hostara::BitImage;

namespace {

struct RowOfBoxes {
    std::vector<Box> cells; // from left to right
    Bitmap lines;           // without the letters
    Point corner;           // where these lie on the page
};

// Upright lines at equal distances, and a level one all along their feet. No cells: these are no such boxes. The
// letters' size is their height, in columns.
RowOfBoxes joinedBoxes(const Bitmap& piece, Point corner, int letterSize) {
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
    if (4 * (sides.front().left + piece.width - 1 - sides.back().right) > letterSize) return {};
    int narrowest = piece.width, widest = 0;
    for (size_t i = 1; i < sides.size(); i++) {
        narrowest = std::min(narrowest, sides[i].left - sides[i - 1].left);
        widest = std::max(widest, sides[i].left - sides[i - 1].left);
    }
    if (5 * narrowest < 4 * letterSize || widest > 3 * letterSize || 4 * widest > 5 * narrowest + 8) return {};
    const Bitmap level = openedH(piece, 4 * narrowest / 5);
    const Bitmap unbroken = openedH(dilatedV(level, 3), 4 * piece.width / 5);
    if (Bm_InkBounds(unbroken).bottom < 3 * piece.height / 4) return {};
    RowOfBoxes row{.cells = {},
                   .lines = common(piece, dilated(united(upright, level), fixedElement(FixedElement::Square3))),
                   .corner = corner};
    const bool areAll = 5 * Bm_CountPixels(row.lines) > 4 * Bm_CountPixels(piece); // joined capitals have more
    for (size_t i = 1; areAll && i < sides.size(); i++)
        row.cells.push_back({.left = corner.x + sides[i - 1].left,
                             .top = corner.y + sides[i].top,
                             .right = corner.x + sides[i].left - 1,
                             .bottom = corner.y + piece.height - 1});
    return row;
}

// Boxes of one size that stand in a row, closer than check boxes do
std::vector<RowOfBoxes> separateBoxes(const Bitmap& page, std::vector<Box> boxes, int letterHeight, int letterSize) {
    constexpr size_t fewest = 3;
    const int slack = letterHeight / 8 + 2;
    std::erase_if(boxes, [&](const Box& box) {
        return 4 * Box_Height(box) < 3 * letterHeight || 2 * Box_Height(box) > 7 * letterHeight ||
               2 * Box_Width(box) < letterSize || Box_Width(box) > 3 * letterSize || !hasUprightSides(page, box) ||
               !hasLevelSide(page, box, true) || !hasLevelSide(page, box, false);
    });
    std::ranges::sort(boxes, {}, &Box::left);
    std::vector<RowOfBoxes> rows;
    while (!boxes.empty()) {
        std::vector<Box> cells, others;
        for (const Box& box : boxes) {
            const auto isNext = [&](const Box& last) {
                return std::abs(box.top - last.top) <= slack && std::abs(box.bottom - last.bottom) <= slack &&
                       std::abs(Box_Width(box) - Box_Width(last)) <= slack && box.left > last.right &&
                       2 * (box.left - last.right) < Box_Width(box);
            };
            (cells.empty() || isNext(cells.back()) ? cells : others).push_back(box);
        }
        boxes = std::move(others);
        if (cells.size() < fewest) continue;
        const Box place = boxAround(cells);
        RowOfBoxes row{.cells = cells, .lines = Bm_CreateForBox(place), .corner = {place.left, place.top}};
        Bitmap inside = blankLike(row.lines);
        for (const Box& cell : cells) {
            const Box box = movedBy(cell, -place.left, -place.top);
            fill(row.lines, box);
            fill(inside, grownBy(box, -slack));
        }
        remove(row.lines, inside);
        rows.push_back(std::move(row));
    }
    return rows;
}

// The ink in each cell. Letters may stand above the short strokes that part them. None: cells hold more than one letter
// each, or nothing is written.
std::vector<Box> lettersIn(const std::vector<Box>& cells, const Bitmap& page, int letterHeight, double columnsPerRow) {
    Box row = cells.front();
    row.right = cells.back().right;
    const int highest = std::max(std::min(row.top, row.bottom - 5 * letterHeight / 2), 0);
    const std::vector<int> ink =
        Bm_RowPixelCounts(page, {.left = row.left, .top = highest, .right = row.right, .bottom = row.bottom});
    const auto isInk = [&](int y) { return ink[size_t(y - highest)] > 0; };
    int first = row.bottom; // of the letters but for their marks
    while (first > highest && !isInk(first)) first--;
    while (first > highest && isInk(first - 1)) first--;
    while (row.top < first && isInk(row.top)) row.top++; // a name above the boxes
    row.top = std::min(row.top, first);
    std::vector<Box> letters;
    int tallest = 0, written = 0, wide = 0;
    for (Box cell : cells) {
        cell.top = row.top;
        const Box ink = Bm_InkBounds(partOf(page, cell));
        letters.push_back(ink.right < 0 ? ink : movedBy(ink, cell.left, cell.top));
        if (ink.right >= 0) tallest = std::max(tallest, Box_Height(ink));
    }
    for (const Box& letter : letters) {
        written += letter.right >= 0;
        wide += letter.right >= 0 && 5 * Box_Width(letter) > 6 * columnsPerRow * tallest; // as W is
    }
    return 3 * tallest > letterHeight && 3 * wide < written ? letters : std::vector<Box>();
}

// The letters stand as close as in other words. Behind an empty box there is a blank, behind several the next word
// stays where it is.
void closeUp(const std::vector<Box>& letters, double columnsPerRow, Bitmap& page, std::vector<MovedLetter>& moved) {
    int tallest = 0;
    for (const Box& letter : letters) tallest = std::max(tallest, Box_Height(letter));
    const int gap = int(columnsPerRow * tallest / 8) + 1, blank = 4 * gap;
    int end = -1, empty = 0; // of the last letter, and boxes behind it
    for (const Box& letter : letters) {
        if (letter.right < 0) {
            empty++;
            continue;
        }
        const int left = end < 0 || empty > 1 ? letter.left : std::min(letter.left, end + (empty ? blank : gap) + 1);
        const Box place = movedBy(letter, left - letter.left, 0);
        const Bitmap ink = partOf(page, letter);
        for (int y = letter.top; y <= letter.bottom; y++) Bm_ClearBitRange(page.row(y), letter.left, letter.right);
        Bm_CopyRect(ink, wholeOf(ink), page, {place.left, place.top});
        moved.push_back({place, letter.left - left});
        end = place.right;
        empty = 0;
    }
}

}

std::optional<BitImage> withoutLetterBoxes(const BitImage& image, const PrintedLetters& letters,
                                           std::vector<MovedLetter>& moved) {
    const int height = usualHeight(letters), lowest = height / 2, highest = 4 * height;
    const auto inColumns = [&](int rows) { // whatever resolution the host gives
        return image.yDpi > 0 ? int(std::min<int64_t>(int64_t(rows) * image.xDpi / image.yDpi, image.width + 1)) : rows;
    };
    const auto mayBeBoxes = [&](const Box& piece) {
        return 4 * Box_Width(piece) >= 5 * inColumns(Box_Height(piece)) && Box_Height(piece) >= lowest &&
               Box_Height(piece) <= highest;
    };
    if (height == 0) return std::nullopt;
    const int size = inColumns(height), narrowest = inColumns(5 * height / 2);
    std::vector<RowOfBoxes> rows;
    for (const CcrComponent& found : largePiecesOf(image, letters).components) {
        if (found.width < narrowest || !mayBeBoxes(boxOf(found))) continue;
        RowOfBoxes row = joinedBoxes(pieceOf(found), {found.left, found.top}, size);
        if (!row.cells.empty()) rows.push_back(std::move(row));
    }
    Bitmap page = inkOf(image, wholeOf(image));
    std::ranges::move(separateBoxes(page, letters.boxes, height, size), std::back_inserter(rows));
    if (rows.empty()) return std::nullopt;
    const double columnsPerRow = double(size) / height;
    for (const RowOfBoxes& row : rows) {
        Bm_LibRasterOp(row.lines, wholeOf(row.lines), page, row.corner, RasterFunction::AndNot);
        closeUp(lettersIn(row.cells, page, height, columnsPerRow), columnsPerRow, page, moved);
    }
    BitImage result = image;
    putInk(page, wholeOf(image), result);
    return result;
}
