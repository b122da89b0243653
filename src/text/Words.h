#pragma once

// Making, joining and ending words.

#include "text/WordChunk.h"

int Wc_RegisterPool();

// A word without anything.
WordChunk* Wc_NewRaw();

// A word that owns the fragments and belongs to their region. The caller sets its box.
WordChunk* Wc_New(ScanFragment* fragments);

// Takes the word out of its line, the feed and the pending words, and frees it with all that it owns.
void Wc_Destroy(WordChunk*);

// Takes the word out of its line's list.
void Wc_LeaveLine(WordChunk*);

// null for no word
SChunk* Wc_FirstSChunk(const WordChunk*);
// Counts no further than 101.
int Wc_CountSChunks(const WordChunk*);
int Wc_CountFragments(const WordChunk*);

void Wc_BoxFromSChunks(WordChunk*);

// Frees what the readings were made from: fragments, pieces and stored images. The readings stay.
void Wc_ReleaseImages(WordChunk*);

// Joins the second word into the first, which then has no chunks. The second is gone.
void Wc_Absorb(WordChunk*, WordChunk* absorbed);

// Joins the fragments of all listed words into the first. Chunks that they still hold go with them.
void Wc_AbsorbAll(WordChunk*, WordChunk** words, int count);
void Wc_AbsorbAllResetFont(WordChunk*, WordChunk** words, int count);

// Joins a neighbour with its chunks, which keep their readings. The second word is gone, its holder null.
void Wc_JoinTwo(WordChunk*&, WordChunk*& neighbour);
void Wc_JoinTwoKeepFont(WordChunk*&, WordChunk*& neighbour);

// What follows the chunk becomes a word of its own, behind this one in its line. It has no fragments.
WordChunk* Wc_PartAfter(WordChunk&, SChunk& last);
