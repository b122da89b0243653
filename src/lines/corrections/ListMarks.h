#pragma once

// Marks that stand alone, as those in front of the items of a list.

#include "classify/Guess.h"
#include "lines/WordChunk.h"

// The first reading of a chunk that is one character of these flags, or null.
Guess* Wd_FindFlaggedReading(const SChunk*, uint32_t charFlags);

// Whether the word can be such a mark, read so.
bool Wd_IsListMark(const WordChunk&, const Guess&);

// Where a word that is a single dot stands. Printed ones end a sentence or stand about as high as the middle of
// letters; specks are anywhere.
enum class DotPlace { NoDot, OnBaseline, Midway, Astray };
DotPlace Wd_DotPlace(const WordChunk&);
