#pragma once

#include "text/WordChunk.h"

// Cuts a word into chunks and reads them: the first step of the word pass table. May end the word: then it is null.
void Sc_ChunkWord(WordChunk*& word, Visit);
