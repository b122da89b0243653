#pragma once

// Which pieces of ink make up one character: chunks are built from fragments that follow one another in a word.

#include "text/WordChunk.h"

#include <cstddef>
#include <vector>

struct SChunk;

// One pass over a word. Lengths are pixels.
struct Chunking {
    WordChunk& word;
    Visit visit;
    int usualHeight, widestCharacter, widestGap;
    bool isTorn = false; // a stroke was taken out of the word
};
Chunking Sc_ChunkLimits(WordChunk&, Visit);

// The fragment, with those after it that belong to the same character; at most `most` together.
SChunk* Sc_BuildChunk(const Chunking&, ScanFragment* first, int most);
// Exactly so many fragments, whatever they look like.
SChunk* chunkOfRun(ScanFragment* first, int count);

// Reads the chunk. The best score.
int classify(const Chunking&, SChunk*);

// How many of its last fragments a chunk that cannot be read does better without; 0: none.
int Sc_FragmentsToDrop(const SChunk&);

// Joining chunks whose readings show that a character was cut apart.
using ChunkRow = std::vector<SChunk*>; // the chunks of a word, from left to right

// Joins the last chunk with the one before it or with the fragment after it, where its reading asks for that.
void joinLast(const Chunking&, ChunkRow&);

// The same for any chunk and its neighbours in a row that is complete. The joined chunk stands at the place that is
// answered.
size_t joinWithNeighbour(const Chunking&, ChunkRow&, size_t place);

// Asks for such a join where the reading and the shape of a chunk do not go together.
void Sc_MarkJoins(const Chunking&, const ChunkRow&, size_t place);
