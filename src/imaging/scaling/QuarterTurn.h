#pragma once

// Turning images by 90 degrees.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// The destination is as wide as the source is high, and as high as the source is wide. Depth is the bits of a pixel: 1,
// 2, 4 or 8; BadDepth otherwise. 1 turns clockwise, 2 counter-clockwise.
int Ip_RotateOrtho1(IpState& state, const ImageRows& destination, const ImageRows& source, int depth = 1);
int Ip_RotateOrtho2(IpState& state, const ImageRows& destination, const ImageRows& source, int depth = 1);
