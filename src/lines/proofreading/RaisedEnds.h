#pragma once

// References such as "[12]" stand raised behind a word. The network knows small signs best on a line of their own.

#include "text/TextLine.h"
#include "text/WordChunk.h"

// Makes a word of such an end, with Word::Raised; false where there is none. The word has chunks; the measures are
// those of its line.
bool partRaisedEnd(WordChunk&, int baseRow, float capitalHeight);
// Of "Mlle", "Cie" or the like
bool isEndOfTitle(const WordChunk&);
float capitalHeightOfRaised(const WordChunk&, float capitalHeight);
// The number of a note or a verse, close to its first word. It stays a word of its own.
bool partRaisedStart(WordChunk&, int baseRow, float capitalHeight);
// The raised ends of a line belong to their words again.
void joinRaisedEnds(TextLine&);
