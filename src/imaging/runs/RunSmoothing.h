#pragma once

// Filling short gaps in rows and columns, and line morphology that works on runs. Source and destination may be the
// same. Always 0.

#include "imaging/bitmap/Bitmap.h"

enum class Outside { Blank, Ink };

// Fills gaps of 1 to maximumGap blank pixels between ink. With ink outside, short gaps at the ends are filled as well.
int Bm_FilterRunsH(const Bitmap& source, Bitmap& destination, int maximumGap, Outside);
int Bm_FilterRunsV(const Bitmap& source, Bitmap& destination, int maximumGap, Outside);

// Runs of more than k pixels lose k - 1 pixels on their right, others vanish.
int Bm_ErodeRunsH(const Bitmap& source, Bitmap& destination, int k);
// Runs grow by k - 1 pixels on their right, at most to the last column. They are added to the destination.
int Bm_DilateRunsH(const Bitmap& source, Bitmap& destination, int k);
