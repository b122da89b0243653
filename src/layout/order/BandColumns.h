#pragma once

// Finds the columns of every band, and puts its texts in order once more along them.

#include "layout/LA.h"

void processColumns(LA&); // needs the bands and a reading order; fills bandColumns

// Pictures as wide as the page's content, above the text of a band.
void findHeadPictures(LA&); // headPicture of every band

// Upright rulings between the columns of a band.
void findRuledSeparators(LA&); // isRuled of every band: all its columns are parted by rulings
