#pragma once

// Making and ending lines, and the road by which read lines leave: finished words one at a time, line by line.

#include "lines/flow/Supply.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

struct Estimate;

int Ln_RegisterPools();
TextLine* Ln_New();
void Ln_FreeLine(TextLine*); // its words are not touched
void Ln_FreeLineWithWords(TextLine*);
void Ln_ReleaseAllLines(); // after a run
void Ln_ReleaseRegionLines();

// The line's box and its words' owner, from its words.
void Ln_AdoptWords(TextLine*);
// Moves a word to where it stands in another line. Neither line is measured again.
void Ln_PlaceWordInLine(WordChunk&, TextLine&);

// The next finished word, or why there is none. The word belongs to the caller, who ends it with Wc_Destroy.
// EmptyRegion tells of `region`. After PageEnd nothing is left of the page's lines.
Supply Ln_NextRecognisedLine(WordChunk*& word, int& region);

// Whether a word of the region whose top lies above the row is still to be read.
bool Wc_RegionHasWordBefore(int region, int row);

enum class ReferenceNeed { Sure, Any };
// Finds the word's reference lines and files its line in its region. False: not settled. The line may have an estimate
// afterwards. The word may move to another line, or be joined with a word there and be null. The caller ends a line
// that is left without words.
bool Ln_EnsureLineData(WordChunk*&, ReferenceNeed);
