#pragma once

// Spreading seeds through a mask.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

enum class Spread { Connected4, Connected8, Vertical, Horizontal };

// The parts of the mask that hang together with a seed pixel on the mask. The images are of one size and may be the
// same.
void propagate(IpState& state, const ImageRows& seed, const ImageRows& mask, const ImageRows& destination,
               Spread spread);
