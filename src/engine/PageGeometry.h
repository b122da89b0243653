#pragma once

// The page that is being read: size, resolution and rows.

#include "imaging/bitmap/Bitmap.h"

struct PageGeometry {
    int number = 1, xDpi, yDpi, givenXDpi, givenYDpi, width, height, xOffset, yOffset, skewCorrections;
    bool isDottedPrint; // letters of separate dots
    ImageRows rows;
};

const PageGeometry& Eng_Page();
int tenthsOfMm(int pixels, int dpi); // rounds half away from zero
