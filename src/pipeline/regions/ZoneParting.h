#pragma once

// A zone is read line by line. Tables, forms and whole plain pages are single zones while regions are joined and
// ordered; where texts stand side by side in one of them, it falls into parts at the very end.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct PassImages;

// For zones that have their order: the parts take the place of their zone.
void partZones(const PassImages&);

// In the order of reading, on the large image; none where the zone, of which this is all print, stays whole. Rows of
// tables are no texts.
std::vector<Box> textsSideBySide(const Bitmap& print, const std::vector<Box>& tables);

// Labels and visiting cards, row by row; none on any other page
std::vector<Box> cardsOn(const Bitmap& print, int lineHeight);
