/*
 * Creates planes with a number in each cell and changes their values in bulk. A plane keeps its
 * cells in one of two vectors, and its kind decides which; the changes reach that vector through
 * one helper, so that each is written once for both cell widths. The comparison instead reads the
 * byte rows of two planes and hands them to Ip_CompareGrey with an image clipped to the first
 * plane.
 */
#include "imaging/bitmap/PixelPlane.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/scaling/GreyReduction.h"

#include <algorithm>

namespace {

// Hands the cells, 8 or 16 bits wide, to the change.
template<class Change> void changeCells(PixelPlane& plane, Change change) {
    if (plane.kind == CellKind::Byte)
        change(plane.bytes);
    else
        change(plane.words);
}

// Both values are cut to the cell's width before the search, so in a Byte plane an old value of
// 256 finds the cells with 0.
template<class Cell> void replaceValue(std::vector<Cell>& cells, int oldValue, int newValue) {
    std::replace(cells.begin(), cells.end(), Cell(oldValue), Cell(newValue));
}

}

std::optional<PixelPlane> Bm_CreatePixelPlane(int width, int height, int border, CellKind kind, int alignment) {
    bool isKnown = kind == CellKind::Byte || kind == CellKind::Word || kind == CellKind::Label;
    if (width < 1 || height < 1 || border < 0 || alignment < 1 || !isKnown) return {};
    PixelPlane plane;
    plane.width = width;
    plane.height = height;
    plane.border = border;
    // Rounds the row with both borders up to the alignment: width 10, border 1 and alignment 8
    // give (12 + 7) / 8 * 8 = 16 cells.
    plane.cellsPerRow = (width + 2 * border + alignment - 1) / alignment * alignment;
    plane.kind = kind;
    // Only the vector of the kind gets cells, and resizing sets them to 0; the other one stays
    // empty, so its rows must not be used.
    changeCells(plane, [&](auto& cells) { cells.resize(size_t(height + 2 * border) * plane.cellsPerRow); });
    return plane;
}

void Bm_FillPlane(PixelPlane& plane, int value) {
    changeCells(plane, [&](auto& cells) { std::fill(cells.begin(), cells.end(), value); });
}

void Bm_FillPlaneBorder(PixelPlane& plane, int value) {
    changeCells(plane, [&](auto& cells) {
        // Between the cells of one row and of the next lie the right border, the padding and the left border.
        size_t rowStart = size_t(plane.border) * plane.cellsPerRow + plane.border;
        auto borderStart = cells.begin();
        for (int y = 0; y < plane.height; ++y, rowStart += plane.cellsPerRow) {
            // With width 3, border 1 and rows of 5 cells, the first image row starts at cell 6:
            // cells 0 to 5 are filled, then 9 and 10 before the next row.
            std::fill(borderStart, cells.begin() + rowStart, value);
            borderStart = cells.begin() + rowStart + plane.width;
        }
        std::fill(borderStart, cells.end(), value);
    });
}

void Bm_ReplacePlaneValue(PixelPlane& plane, int oldValue, int newValue) {
    changeCells(plane, [&](auto& cells) { replaceValue(cells, oldValue, newValue); });
}

void Run_CompareGrey(const PixelPlane& a, const PixelPlane& b, int factorA, int factorB, Bitmap& destination) {
    ImageRows result = imageRows(destination);
    // Only a and the destination limit the part, so b must have at least as many rows and columns.
    result.width = std::min(result.width, a.width);
    result.height = std::min(result.height, a.height);
    Ip_CompareGrey({a.byteRow(0), a.cellsPerRow}, factorA, {b.byteRow(0), b.cellsPerRow}, factorB, result);
}
