#pragma once

// Whether the page holds print at all, and which way its lines run, before any letter is read.

#include "imaging/bitmap/Bitmap.h"

// Pieces that have a neighbour of like height in a line. None when most pieces stand otherwise, as those of a picture.
struct LettersInLines {
    int across = 0, down = 0;
};

enum class Print { Dark, Light };
LettersInLines findLettersInLines(const Bitmap& page, int dpi, Print);
