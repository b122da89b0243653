#pragma once

// Morphology by straight lines. Source and destination may be the same. Lengths below 2 copy. Always 0.

#include "imaging/bitmap/Bitmap.h"

// Horizontal lines of at most 62 pixels. An erosion looks at (n - 1) / 2 pixels to the left and n / 2 to the right (for
// n = 2 at the left one), a dilation the other way round. One-sided, a dilation lengthens runs to the left only.
int Bm_ErodeLineH(const Bitmap& source, Bitmap& destination, int n);
int Bm_DilateLineH(const Bitmap& source, Bitmap& destination, int n, bool oneSided = false);
int Bm_OpenLineH(const Bitmap& source, Bitmap& destination, int n);
int Bm_CloseLineH(const Bitmap& source, Bitmap& destination, int n);

// Vertical lines of the lengths that Bm_VerticalLine has.
int Bm_ErodeLineV(const Bitmap& source, Bitmap& destination, int length);
int Bm_DilateLineV(const Bitmap& source, Bitmap& destination, int length);
int Bm_OpenLineV(const Bitmap& source, Bitmap& destination, int length);
int Bm_CloseLineV(const Bitmap& source, Bitmap& destination, int length);
