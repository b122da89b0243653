// Shape operations on rasters with one byte a pixel (0 blank, anything else ink).
#pragma once

#include "imaging/bitmap/ByteRaster.h"

// A blank raster of this size.
ByteRaster blankRaster(int width, int height);

// Cuts the raster down to its ink; `top` and `left` receive the first ink row and column.
// False, with nothing changed, when there is no ink.
bool Blob_CropRaster(ByteRaster& raster, int& top, int& left);

// Writes the ink of `source` into `target` with its corner at (x, y), which may lie outside; what falls outside is
// lost.
void Blob_PasteRaster(const ByteRaster& source, ByteRaster& target, int x, int y);

// Straightens slanted strokes and lowers the raster to about six tenths of its height; rows with long strokes all stay.
void Blob_NormaliseRaster(ByteRaster& raster);
