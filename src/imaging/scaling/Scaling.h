#pragma once

// Halving, doubling, and whole reductions and expansions of bitmaps. Source and destination are different. All of
// the destination is written: what the source does not reach becomes blank. Results: 0, -3 for sizes that do not fit,
// -8 for arguments that are refused.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/bitmap/RasterOperations.h"

// Two pixels (rows) become one, by Or or And.
int Bm_ReduceColumns2(const Bitmap& source, Bitmap& destination, RasterCode code);
int Bm_ReduceRows2(const Bitmap& source, Bitmap& destination, RasterCode code);
int Bm_ExpandColumns2(const Bitmap& source, Bitmap& destination);
int Bm_ExpandRows2(const Bitmap& source, Bitmap& destination);
// Every pixel twice: count bytes become 2 * count.
void Bm_SpreadBits2(const uint8_t* source, uint8_t* destination, int count);

// Each level halves once: a pixel is ink when at least so many of its four are. Any level but 1, 2 and 3 means all
// four.
int Bm_ThreshReduce2(const Bitmap& source, Bitmap& destination, int level);
int Bm_ThreshReduce4(const Bitmap& source, Bitmap& destination, int level1, int level2);
int Bm_ThreshReduce8(const Bitmap& source, Bitmap& destination, int level1, int level2, int level3);
int Bm_ThreshReduce16(const Bitmap& source, Bitmap& destination, int level1, int level2, int level3, int level4);

// Every pixel becomes a block of pixels.
int Bm_Expand2(const Bitmap& source, Bitmap& destination);
int Bm_Expand4(const Bitmap& source, Bitmap& destination);
int Bm_Expand8(const Bitmap& source, Bitmap& destination);
int Bm_Expand16(const Bitmap& source, Bitmap& destination);
