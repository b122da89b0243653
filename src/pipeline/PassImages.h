#pragma once

// What one pass over the page image finds, as masks at the middle scale. They go with the pass.

#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/text/PageWhite.h"
#include "pipeline/wholepage/PageReduction.h"

#include <vector>

struct PassImages {
    ReducedPage page;
    Bitmap pictures; // blank without any
    bool hasPictures = false;
    RulingMasks rulings;
    bool isOneBlock = false; // of plain print: there is nothing to join or to part

    // False where a pass does not look for them or finds none
    Bitmap inverted;        // light print on dark ground
    Bitmap lines;           // printed ones that ran into pictures, or stand in them
    Bitmap printInPictures; // components that are text after all
    Bitmap solidText;       // the same, but nearly solid
    Bitmap drawings;        // the part of the pictures that is line art
    Bitmap text, headlines;
    std::vector<WhiteLane> lanes;   // all that run down the page
    std::vector<WhiteLane> gutters; // those that part columns of text
    std::vector<Box> leaders;       // of the large image
    Bitmap lineNumbers;             // the column of them, or of the marks between the sides of a caption
    std::vector<Box> captionSides;  // on the page
    Bitmap closed;                  // to text, by a caller's zones or excluded areas
};
