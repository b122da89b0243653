#pragma once

// A zone is read line by line. Tables, forms and whole plain pages are single zones while regions are joined and
// ordered; where texts stand side by side in one of them, it falls into parts at the very end.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct PassImages;

// For zones that have their order: the parts take the place of their zone.
void partZones(const PassImages&);

// The cells of a ruled table, row by row, on the large image. None where rulings part no cells.
struct RuledTable {
    std::vector<Box> cells;
    bool holdsTexts = false;    // Its cells are read one by one. Else its rows are read line by line.
    bool isOfLongTexts = false; // as articles in frames: they follow each other, in no table
};
RuledTable ruledTable(const PassImages&, const Box& tableOnPage);

// In the order of reading, on the large image; none where the zone stays whole
std::vector<Box> textsSideBySide(const Bitmap& print); // all that the zone holds
