#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/bitmap/PixelPlane.h"

// Every cell of the byte plane gets the length of the horizontal (vertical) run of ink that its pixel belongs to, at
// most 255; 0 where the bitmap is blank. The plane is as wide and as high as the bitmap.
void Run_TagRunsH(const Bitmap&, PixelPlane&);
void Run_TagRunsV(const Bitmap&, PixelPlane&);
