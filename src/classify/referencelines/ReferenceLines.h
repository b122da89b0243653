#pragma once

// Where the base, the tops and the descents of a line or word lie over x.

#include "classify/referencelines/Estimate.h"

struct SChunk;
struct WordChunk;
struct Guess;
struct TextLine;

// Places in Estimate::lines.
namespace RefLine {
enum { Base, SmallTop, CapitalTop, Descent, WordGap, Count };
}

int Est_RegisterPools();
void Est_PageStartLimits();
Estimate* Est_New();
EstEntry* Est_NewEntry();
void Est_FreeEntry(EstEntry*);
void Est_Destroy(Estimate*);

// Adds what the chunk's readings say of the lines.
void Est_Merge(WordChunk*, SChunk*, Estimate*);
// Adds the slope from the word's first chunk to its far end.
void Est_AddChunkBox(WordChunk*, Estimate*);
// Adds the gaps to the words beside it, where no word of the region whose top lies above a row is still to be read.
using HasWordBefore = bool (*)(int region, int row);
void Est_AddNeighbourEntries(WordChunk*, Estimate*, HasWordBefore);
void Est_TallyGuessPieces(SChunk*, Guess*, PieceTally*);

// The row of a reference line at a column, and its EntryTrust; 0: the estimate has no such line.
int Est_ValueAt(int line, const Estimate&, int x, int& confidence);
// How tall capitals are, as far as the lines show it.
int Est_LineHeight(const Estimate&);

// Gives the line the slope of an estimate that is surer of it.
void Ln_SeedEstimate(TextLine&, const Estimate&);

// The estimate of a word, helped by that of its line there. It belongs to the caller. False: there is none.
bool Est_BuildLineEstimate(Estimate** out, WordChunk*);
