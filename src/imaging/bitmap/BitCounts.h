#pragma once

// Counting set bits.

#include "imaging/LibraryState.h"

#include <cstddef>
#include <cstdint>

int countInk(const uint8_t* row, int width);
// The ink between two columns, both included. None when the last lies before the first.
int inkInRange(const uint8_t* row, int firstColumn, int lastColumn);

// The set bits of the rectangle, which must lie in the image; depth is the bits of a pixel.
int Ip_CountBits(IpState&, const uint8_t* rows, int x, int y, int width, int height, int depth, ptrdiff_t bytesPerRow,
                 uint32_t& count);
