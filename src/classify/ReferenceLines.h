#pragma once

// Where the base, the tops and the descents of a line or word lie over x.

#include "classify/Estimate.h"

struct SChunk;
struct WordChunk;
struct Guess;

int Est_RegisterPools();
void Est_PageStartLimits();
Estimate* Est_New();
EstEntry* Est_NewEntry();
void Est_FreeEntry(EstEntry*);
void Est_Destroy(Estimate*);

void Est_Merge(WordChunk*, SChunk*, Estimate*);
void Est_AddChunkBox(WordChunk*, Estimate*);
void Est_AddNeighbourEntries(WordChunk*, Estimate*);
void Est_TallyGuessPieces(SChunk*, Guess*, PieceTally*);

// The estimate of a word, helped by that of its line at x. It belongs to the caller. False: there is none.
bool Est_BuildLineEstimate(Estimate** out, WordChunk*, int x);
