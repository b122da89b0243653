#pragma once

// Where words stand on the page, for documents that set each at its own place.

#include "pagetext/PageTextModel.h"

Box pixelsOf(const WordValues&); // the word's box on the page image

int boxValueOf(int tenthsOfMm, int dpi); // as the boxes of words count

// In points from the upper left corner of the page, down and to the right.
struct PaperPlace {
    double left, right, baseline;
};
PaperPlace placeOf(const WordValues&);
