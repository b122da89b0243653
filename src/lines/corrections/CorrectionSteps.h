#pragma once

// The steps that put a read word right by what stands around it.

#include "text/WordChunk.h"

// Notes in the word's line whether it is letter-spaced.
void Wd_ClassifyLineSpacing(const WordChunk&);

// A word that can be a number or letters becomes what its readings or its neighbours say.
void Wd_DecideNumeric(WordChunk&);

// The last word of a line and the first of the next are one when only that is a word. The hyphen becomes a soft one.
void Wd_JoinHyphenatedWord(WordChunk&, Visit);

// Whether a drop capital and the word behind it are one.
void Wd_CheckSplitWordJoin(WordChunk&, Visit);

// Whether the word is no text. One that is counts as text from here on.
bool Wd_IsNoiseWord(WordChunk&, Visit);
void Wd_MarkNoiseWord(WordChunk&);
