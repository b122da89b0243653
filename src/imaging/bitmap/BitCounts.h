#pragma once

// Counting set bits.

#include "imaging/bitmap/Bitmap.h"

#include <cstdint>

int countInk(const uint8_t* row, int width);
// The ink between two columns, both included. None when the last lies before the first.
int inkInRange(const uint8_t* row, int firstColumn, int lastColumn);

// The set bits of the part, which must lie in the image; depth is the bits of a pixel.
int64_t Ip_CountBits(const ImagePart&, int depth = 1);
