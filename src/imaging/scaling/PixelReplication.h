#pragma once

// Enlarging an image by whole factors.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// Every pixel becomes factor x factor pixels; the factor is 2, 4, 8 or 16, BadArgument otherwise. All of the
// destination is written: what lies beyond the enlarged source becomes blank.
int Ip_Expand(IpState& state, const ImageRows& destination, const ImageRows& source, int factor);
