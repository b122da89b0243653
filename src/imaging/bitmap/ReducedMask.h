#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/bitmap/RasterOperations.h"

// Combines the bitmap with a mask each of whose pixels stands for 2^columnShift x 2^rowShift of its own. The code is
// And, AndNot or Xor. What the mask does not reach stays.
void Bm_CombineReducedMask(Bitmap&, const Bitmap& mask, int columnShift, int rowShift, RasterCode);
