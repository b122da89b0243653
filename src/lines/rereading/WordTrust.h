#pragma once

// Whether a word's readings can be trusted. Chunks that can't are weak.

#include "text/Visit.h"

struct WordChunk;

// Marks the weak chunks. True: there is none.
bool Wd_MarkWeakChunks(WordChunk&, bool allUnread, Visit);
// Clears the marks that a lexicon's word outweighs. False: some chunk is still not read well enough for it.
bool Wd_ClearTrustedWeakChunks(WordChunk&, Visit);
// Takes readings away that the lexicon was not sure of. True: there were some.
bool Wd_DropUnsureReadings(WordChunk&);
