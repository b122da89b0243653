#pragma once

// The page that is being read: size, resolution and rows, and what a run has found out about it. New with every page.

#include "imaging/bitmap/Bitmap.h"

struct PageGeometry {
    int number = 1, xDpi, yDpi, givenXDpi, givenYDpi, width, height, skewCorrections;
    int letterHeight;   // of capitals as most of the print has them; 0: not known
    bool hasLowRows;    // between rulings, not much higher than these letters
    bool isDottedPrint; // letters of separate dots
    bool isPoorPrint;   // as Param::Mode may say, too
    bool hasFoundZones; // where Param::CallerZones and Param::ReducedLayout expect those of the caller
    ImageRows rows;
};

const PageGeometry& Eng_Page();
int tenthsOfMm(int pixels, int dpi); // rounds half away from zero
