#pragma once

// Which pieces of ink make up one character: chunks are built from fragments that follow one another in a word.

#include "text/WordChunk.h"

struct SChunk;

// One pass over a word. Lengths are pixels.
struct Chunking {
    WordChunk& word;
    Visit visit;
    int usualHeight, widestCharacter, widestGap;
};
Chunking Sc_ChunkLimits(WordChunk&, Visit);

// The fragment, with those after it that belong to the same character; at most `most` together.
SChunk* Sc_BuildChunk(const Chunking&, ScanFragment* first, int most);
// Exactly so many fragments, whatever they look like.
SChunk* chunkOfRun(ScanFragment* first, int count);

// Reads the chunk. The best score.
int classify(const Chunking&, SChunk*);

// How many of its last fragments a chunk that cannot be read does better without; 0: none.
int Sc_FragmentsToDrop(const SChunk&, Visit);
