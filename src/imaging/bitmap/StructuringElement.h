#pragma once

// The elements that morphology works with, ready made. Patterns are written top row first; 1 ink, 2 blank, 0 any.

#include "imaging/bitmap/Strel.h"

// The first 17 carry the numbers that Bm_GetStrel takes.
enum class FixedElement {
    Square2,
    Square3,
    Square4,
    Square5,
    Square6,
    PairFromLeft,  // 2 wide, origin on the left pixel
    PairFromRight, // 2 wide, origin on the right pixel
    PairUpright,
    Bar3, // 3 wide
    Bar3FromLeft,
    Bar3FromRight,
    Block3x2, // width x height
    Block2x3,
    Block4x2,
    Block2x4,
    Block5x3,
    Block3x5,
    SinglePixel,
    Cross3,
    Rounded4x4,
    Disc6,
    Rounded4x3,
    Rounded3x4,
    RisingDiagonal,
    FallingDiagonal
};

// Number 1 to 48 of the built-in patterns of ink and blank.
enum class BuiltinPattern : int {};

const Strel& fixedElement(FixedElement element);
const Strel& builtinPattern(BuiltinPattern pattern);
// Null for numbers other than 0 to 16.
const Strel* Bm_GetStrel(int number);
// A vertical line of the wanted length, at most 39; lengths that do not exist fall to the next shorter one.
const Strel& Bm_VerticalLine(int length);

// A rectangle of ink around its middle.
Strel blockElement(int width, int height);
// Cells row by row, rows separated by a slash, such as "111/000/020".
Strel strelFrom(const char* cells, int originX, int originY);
