#pragma once

// Combining two bitmaps pixel by pixel.

#include "imaging/bitmap/Bitmap.h"

// What the destination becomes.
enum class RasterCode {
    Copy = 1,   // source
    Or = 2,     // destination or source
    And = 3,    // destination and source
    Not = 4,    // not source
    OrNot = 5,  // destination or not source
    AndNot = 6, // destination without source
    Xor = 7
};

// Over the part that both images have, corner on corner. Margins are neither read nor written. Source and destination
// may be the same.
void Bm_RasterOp(const Bitmap& source, Bitmap& destination, RasterCode code);

// Combines a part of the source into the destination at a place there, with a function of RectangleRasterOperation.h.
// The part is clipped to both images; -1 when nothing of it is left.
int Bm_LibRasterOp(const Bitmap& source, const Box& part, Bitmap& destination, Point to, int code);
int Bm_CopyRect(const Bitmap& source, const Box& part, Bitmap& destination, Point to);
