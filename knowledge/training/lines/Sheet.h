// A scrap of paper with ink on it, and what happens to it until it is a black-and-white image.
#pragma once

#include "Dice.h"
#include "imaging/bitmap/ByteRaster.h"

#include <vector>

namespace maker {

struct Sheet {
    int width, height;
    std::vector<float> ink; // 1: full

    Sheet(int width, int height) : width(width), height(height), ink(size_t(width) * size_t(height)) {}
    float* row(int y) { return &ink[size_t(y) * size_t(width)]; }
    const float* row(int y) const { return &ink[size_t(y) * size_t(width)]; }
    // Its edges need not be those of pixels, and it may reach beyond the sheet.
    void fill(float left, float top, float right, float bottom, float strength = 1);
};

// Where the line stands on its sheet, and how large it is.
struct LinePlace {
    float baseline, capitalHeight;
};

// Leaves only the outlines of the letters, as some headings have them.
void hollowOut(Sheet&, float capitalHeight, Dice&);

// Parts of the lines above and below, underlines, rulings, tints, specks and strokes of a pen.
void addSurroundings(Sheet&, const LinePlace&, Dice&);

// What is no text, between these columns: scribbles, notes of music, hatching, blots.
void addRubbish(Sheet&, const LinePlace&, float left, float right, Dice&);

// Bent a little, blurred, faded, grainy, and then made black and white. `wear` goes from 0 for none to 1 for print
// that people can just read.
ByteRaster scanned(Sheet, const LinePlace&, float wear, Dice&);

}
