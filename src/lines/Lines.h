#pragma once

// Making and ending lines, and the road by which read lines leave: finished words one at a time, line by line.

#include "text/TextLine.h"
#include "text/WordChunk.h"

struct Estimate;

int Ln_RegisterPools();
TextLine* Ln_New();
void Ln_FreeLine(TextLine*); // its words are not touched
void Ln_FreeLineWithWords(TextLine*);
void Ln_ReleaseAllLines();
void Ln_ReleaseRegionLines();

// The line's box and its words' owner, from its words.
void Ln_AdoptWords(TextLine*);

namespace LineDriver {
enum { Word = 0, NoSpans = -1, RegionEnd = -4, LineEnd = -3, EmptyRegion = -5, Finished = -6 };
}

// The next finished word, or one of the codes above. The word belongs to the caller, who ends it with Wc_Destroy.
// EmptyRegion: `region` got no text. After Finished nothing is left of the page's lines.
int Ln_NextRecognisedLine(WordChunk*& word, int& region);
void Ln_ResetState();

// Whether a word of the region whose top lies above the row is still to be read.
bool Wc_RegionHasWordBefore(int region, int row);

enum class ReferenceNeed { Sure, Any };
// Finds the word's reference lines and files its line in its region. False: not settled. The line may have an estimate
// afterwards, the word is never replaced.
bool Ln_EnsureLineData(WordChunk*, ReferenceNeed);
