#pragma once

// Making and ending chunks, their links to the ink, and two measures of that ink.

#include "text/SChunk.h"

#include <span>

int Sc_RegisterPools();
SChunk* Sc_Alloc(); // an empty chunk
Comb* Sc_NewComb();
void Sc_FreeComb(Comb*);
// Empties the chunk but for its piece count. Frees nothing.
void Sc_ResetBox(SChunk*);
// A chunk of this fragment alone; null for null.
SChunk* Sc_NewFromFragment(ScanFragment*);

void Sc_FreeImage(SChunk*);
void Sc_FreeRaster(SChunk*);
void Sc_FreeCombs(SChunk*);
void Sc_Free(SChunk*);                        // the record alone
void Sc_Destroy(SChunk*);                     // with all that it owns; the fragments stay
void Sc_DestroyChain(SChunk*);                // with every chunk after it
SChunk* linkChunks(std::span<SChunk* const>); // the first of the chain; null: none

// Blank, of this size. False: the chunk has a raster already.
bool Sc_NewRaster(SChunk*, int width, int height);

void Sc_AppendComb(SChunk*, ScanFragment*);
// The first one takes over the ink of those behind it, `count` with itself, and keeps its readings.
void Sc_MergeRun(SChunk* first, int count);
bool Sc_RemoveComb(SChunk*, const ScanFragment*); // false: the chunk does not hold the fragment
void Sc_PruneCombs(SChunk*);                      // ends the links to fragments outside the chunk's box
// Links `target` to those fragments of `source` that meet target's box. Links that target had are not freed.
void Sc_CollectOverlaps(SChunk* target, const SChunk* source);

// Counts the chunk's ink and answers where its middle lies, in tenths of a pixel from the left edge. Negative for a
// chunk of several pieces; 0 without ink.
int Sc_InkCentroidX(SChunk*);
// Sets the stroke width: the usual length of a run in the middle rows.
void Sc_EstimateStrokeWidth(SChunk*);

// Sizes in pixels that depend on the page's resolution.
struct ChunkLimits {
    int height, gap, width;
};
const ChunkLimits& Sc_Limits();
void Sc_PageStartLimits();
