#pragma once

// Combining a rectangle of one image into another with any function of two pixels.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// The code: bits 1 to 4 are the results for source and destination 1 1, 1 0, 0 1 and 0 0. Bit 0 is ignored (rectangles
// are always clipped). Without a source image the source is blank, or ink when a bit above bit 4 is set.
namespace RasterFunction {
enum { Clear = 0, AndNot = 4, Not = 6, Xor = 12, And = 16, Keep = 20, Copy = 24, Or = 28, Set = 30, InkAsSource = 32 };
}

// Depth is the bits of a pixel: 1, 2, 4, 8 or 16; BadDepth otherwise. Both images may be the same, also overlapping.
int Ip_RasterOp(IpState& state, const ImagePart& destination, int code, const ImageRows* source = nullptr,
                Point sourceStart = {}, int depth = 1);

// Clears what lies after the width in every row's last 32 bits.
int Ip_MaskRowEnds(const ImageRows& image, int depth);
