#pragma once

// Erosion, dilation, opening and closing by a structuring element. Outside the image is blank. Source and destination
// may be the same; a destination of another size receives the part that both have. Results: 0, or -1 for an element
// without cells' area.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/bitmap/Strel.h"

// Ink where every 1 lies on ink and every 2 on blank.
int Bm_ErodeStrel(const Bitmap& source, Bitmap& destination, const Strel& element);
// Ink where the element, put on some ink pixel by its origin, has a 1. Cells with 2 do not count.
int Bm_DilateStrel(const Bitmap& source, Bitmap& destination, const Strel& element);
int Bm_Open(const Bitmap& source, Bitmap& destination, const Strel& element);
// As if the image went on blank beyond its edges: ink near them is joined like anywhere else.
int Bm_Close(const Bitmap& source, Bitmap& destination, const Strel& element);
