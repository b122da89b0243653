#pragma once

// Marks that stand alone, as those in front of the items of a list.

#include "text/Guess.h"
#include "text/WordChunk.h"

// The first reading of a chunk that is one character of these flags, or null.
Guess* Wd_FindFlaggedReading(const SChunk*, uint32_t charFlags);

// Whether the word can be such a mark, read so.
bool Wd_IsListMark(const WordChunk&, const Guess&);

// Where a word stands that is read as a single dot or dash. Printed dots end a sentence or stand about as high as the
// middle of letters, as dashes do; specks are anywhere. Any: the word is no such mark.
enum class MarkPlace { Any, OnBaseline, Midway, Astray };
MarkPlace Wd_PlaceOfMark(const WordChunk&, const Guess& reading);

// A small dot at half the height of the words beside it, with a blank to either side. The point within a number is
// closer.
bool isDotBetweenWords(const WordChunk&);
