#pragma once

// The ink of chunks and fragments as rasters, one byte a pixel.

#include "imaging/bitmap/ByteRaster.h"
#include "imaging/rects/Box.h"

#include <span>

struct ScanFragment;
struct SChunk;

int Blob_RegisterPools();
// A blank raster in an empty place. False: the place is taken.
bool Blob_NewRaster(ByteRaster*& place, int width, int height);
void Blob_FreeRaster(ByteRaster*& place); // null is fine

// The raster takes the chunk's size; its k-th piece gets label k. Counts the chunk's ink.
void Blob_RenderSChunk(SChunk& chunk, ByteRaster& raster);

// Paints the fragment into a raster whose corner lies at `box`, as far as it lies inside. The pixels painted.
int Blob_PaintSpanChain(const ScanFragment& fragment, const Box& box, uint8_t label, ByteRaster& raster);

// The raster takes the box's size and the fragments' ink, with labels from 1 on as far as they reach.
void Blob_RenderItems(const Box& box, const ScanFragment* firstFragment, ByteRaster& raster); // a chain
// Stray fragments are left out; they keep their label.
void Blob_RenderItems(const Box& box, std::span<ScanFragment* const> fragments, ByteRaster& raster);

// The chunk's own raster where it has one, else its ink, rendered into `scratch`.
const ByteRaster& rasterOf(SChunk& chunk, ByteRaster& scratch);
