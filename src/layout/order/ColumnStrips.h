#pragma once

// The columns of a band as they are found: where each begins, and how wide it is.

#include "layout/LA.h"

struct ColumnStrip {
    int left, width;
};

struct ColumnStrips {
    std::vector<ColumnStrip> strips; // from the first that is read
    bool endsShort = false;          // a column has room left at its end
};

// Rough: from the mean of the texts' left edges. Exact: from the outermost, and side by side within the content.
enum class Precision { Rough, Exact };

// Goes through the band in reading order. Gives its texts their column, and marks those after which the next one
// begins.
ColumnStrips findColumnStrips(LA&, int band, const LAColumn& extent, Precision);

// Far too wide columns lose the narrowest of them, whose texts go to its neighbours; others shrink and move.
void fitColumns(LA&, int band, std::vector<ColumnStrip>&);

// Finds the columns of every band, and puts its texts in order once more along them.
void processColumns(LA&); // needs the bands and a reading order; fills bandColumns

// Pictures as wide as the page's content, above the text of a band.
void findHeadPictures(LA&); // headPicture of every band

// Upright rulings between the columns of a band.
void findRuledSeparators(LA&); // isRuled of every band: all its columns are parted by rulings
