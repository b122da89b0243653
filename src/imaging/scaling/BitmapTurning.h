#pragma once

#include "imaging/bitmap/Bitmap.h"

// Quarter and half turns with the source's margins: 1 clockwise, 2 counter-clockwise.
Bitmap Bm_RotateOrtho1(const Bitmap& source);
Bitmap Bm_RotateOrtho2(const Bitmap& source);
Bitmap Bm_RotateHalf(const Bitmap& source);
