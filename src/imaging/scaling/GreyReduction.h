#pragma once

// Comparing planes of numbers, and making grey images from black and white ones.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// A byte for each pixel.
struct ByteRows {
    const uint8_t* first;
    ptrdiff_t bytesPerRow;
};

// Ink where a * factorA > b * factorB, with the smaller side rounded down before the comparison. The destination's size
// counts. BadArgument when no factor is positive.
int Ip_CompareGrey(const ByteRows& planeA, int factorA, const ByteRows& planeB, int factorB,
                   const ImageRows& destination);

// Every block of 2 x 2, 4 x 4 or 8 x 8 pixels becomes 4 bits: 15 for white, 0 for black. The left pixel lies in the
// upper half of its byte; the destination's size counts, in pixels.
int Ip_ScaleGrey42(const ImageRows& destination, const ImageRows& source);
int Ip_ScaleGrey44(const ImageRows& destination, const ImageRows& source);
int Ip_ScaleGrey48(const ImageRows& destination, const ImageRows& source);
