#pragma once

// A page image as a grid of ink: cells about an eighth of a letter wide, in bands as high as the step from line to line
// of dense print, so that each band holds some of a line.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <cstdint>
#include <vector>

class InkGrid {
public:
    static constexpr int cellsOfLetter = 8;

    // Pieces: what hangs together on the page. Specks and upright rulings leave no ink; large letters hang together.
    InkGrid(const Bitmap& page, const std::vector<Box>& pieces, int letterHeight);

    bool hasInk(int band, int cell) const { return rowsWithInk[placeOf(band, cell)] > rowsOfBand / 8; } // no mere rim
    bool isWhite(int band, int cell) const { return rowsWithInk[placeOf(band, cell)] == 0; }
    bool isFull(int band, int cell) const { return rowsWithInk[placeOf(band, cell)] == rowsOfBand; }
    int countInk(int band, int first, int last) const; // cells outside of the page have none
    Box boxOf(int band, int first, int last) const;    // on the page

private:
    static constexpr int rowsOfBand = 16; // that are looked at

    size_t placeOf(int band, int cell) const { return size_t(band) * size_t(width) + size_t(cell); }
    void takeSpeck(const Box&);
    template<class Action> void forEachCell(const Box&, const Action&) const;

    const int cellWidth, rowStep, bandHeight;

public:
    const int width, height;

private:
    std::vector<uint8_t> rowsWithInk;
};
