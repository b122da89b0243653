#pragma once

// Making bitmaps and views. New images are blank where nothing is copied, and their storage comes from the image pool
// of the current level. A creator gives a false Bitmap for arguments that it refuses: a left or right margin that is
// not a multiple of 32, a frame without rows or columns, negative positions.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

Bitmap Bm_Create(int width, int height, const BitmapMargins& margins = {});
// An empty box gives an image of nothing but margins.
Bitmap Bm_CreateForBox(const Box& box);
// Same size and margins; with the copy flag also the same pixels.
Bitmap Bm_Clone(const Bitmap& source, bool copy);
// From packed rows, rowBytes apart.
Bitmap Bm_NewFromRows(int width, int height, const BitmapMargins& margins, const uint8_t* rows, ptrdiff_t rowBytes);
// The columns x to x + w - 1 of the source, widened to whole bytes at both ends. Beyond the source it is blank.
Bitmap Bm_NewFromRegion(const Bitmap& source, int x, int y, int w, int h, const BitmapMargins& margins);

// Views own nothing and must go before the memory that they show.
// The memory holds the whole frame: rows of width, rounded up to 32, and both margins.
Bitmap Bm_NewView(int width, int height, const BitmapMargins& margins, uint8_t* frame);
// Some frame rows of another bitmap. Of its top and bottom margins the band keeps whole multiples of 32 rows; the rest
// of the band counts as image.
Bitmap Bm_NewBandView(const Bitmap& parent, int firstFrameRow, int rowCount);

inline ImageRows imageRows(const Bitmap& bitmap) {
    return {bitmap.row(0), bitmap.bytesPerRow, bitmap.width, bitmap.height};
}
