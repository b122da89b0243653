#pragma once

// Changes of the whole page image.

#include "imaging/bitmap/Bitmap.h"

// Inverts the page under a reduced mask, each pixel of which stands for 2^columnShift x 2^rowShift pixels.
void Pg_XorMaskIntoPageImage(const Bitmap& mask, int columnShift, int rowShift);

// For pages that came with half the resolution in one direction
void Pg_DoubleRowsInPlace();
void Pg_DoubleColumnsInPlace();
