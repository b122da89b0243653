#pragma once

// Joining chunks whose readings show that a character was cut apart.

#include "lines/chunking/ChunkBuilding.h"

#include <cstddef>
#include <vector>

using ChunkRow = std::vector<SChunk*>; // the chunks of a word, from left to right

// Joins the last chunk with the one before it or with the fragment after it, where its reading asks for that.
void joinLast(const Chunking&, ChunkRow&);

// The same for any chunk and its neighbours in a row that is complete. The joined chunk stands at the place that is
// answered.
size_t joinWithNeighbour(const Chunking&, ChunkRow&, size_t place);

// Asks for such a join where the reading and the shape of a chunk do not go together.
void Sc_MarkJoins(const Chunking&, const ChunkRow&, size_t place);
