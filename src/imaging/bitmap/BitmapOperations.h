#pragma once

// Reading, clearing and measuring whole bitmaps. Image positions count from the image proper, frame positions from the
// corner of the frame with its margins.

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

void Bm_Clear(Bitmap& bitmap);                // the whole frame
void Bm_SetAll(Bitmap& bitmap);               // the image proper; its margins become blank
void Bm_SetMargins(Bitmap& bitmap, bool ink); // also the bits between the width and the end of a row
bool Bm_IsEmpty(const Bitmap& bitmap);
int64_t Bm_CountPixels(const Bitmap& bitmap);

inline bool Bm_TestPixel(const Bitmap& bitmap, int x, int y) { return Bm_TestBit(bitmap.row(y), x); }

// In frame positions.
inline bool Bm_TestBitRaw(const Bitmap& bitmap, int x, int y) {
    return Bm_TestBit(bitmap.data + ptrdiff_t(y) * bitmap.bytesPerRow, x);
}
void Bm_SetBitRaw(Bitmap& bitmap, int x, int y, bool ink);
void Bm_SetSpanRaw(Bitmap& bitmap, int first, int last, int y);

Box Bm_InkBounds(const Bitmap& bitmap);   // all four -1 without ink
int Bm_FirstInkRow(const Bitmap& bitmap); // -1 without ink
// Ink in each row, or each column, of the rectangle. It must lie in the image.
std::vector<int> Bm_RowPixelCounts(const Bitmap& bitmap, const Box& area);
std::vector<int> Bm_ColumnPixelCounts(const Bitmap& bitmap, const Box& area);

// Moves a negative corner to 0 and shortens the area to what the image has from there on, at least 0.
void Bm_ClipToBitmap(int& x, int& y, int& w, int& h, const Bitmap& bitmap);

// A tile lies in the large image at column 32 * wordColumn and row 32 * tileRow. What does not fit is left out.
void Bm_PutTile(const Bitmap& tile, Bitmap& large, int wordColumn, int tileRow);
void Bm_GetTile(const Bitmap& large, Bitmap& tile, int wordColumn, int tileRow);
// Over the part that both images have.
void Bm_CopyWords(const Bitmap& source, Bitmap& destination);
void Bm_ClearWordsOf(const Bitmap& source, Bitmap& destination); // takes the source's ink out of the destination
