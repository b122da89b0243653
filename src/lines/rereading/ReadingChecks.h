#pragma once

#include "text/Visit.h"

struct SChunk;
struct WordChunk;

// Tries other readings on a word that can't be trusted, as far as the lexicon accepts them, and makes letters and
// digits of it consistent.
void Wd_ReReadChecks(WordChunk&);

// Other readings for a word that no lexicon knows. Each answers whether the lexicon has accepted one. When it has not,
// only a y for a v stays as an alternative.
bool Wd_TrySplitPairs(WordChunk*);
// Joins two chunks that read better as one letter.
bool Wd_TryTornLetters(WordChunk*);
bool Wd_TryVToY(WordChunk*);
bool Wd_TryLookalikeStrings(WordChunk*);
// Fills the one chunk that has no reading.
bool Wd_TryReclassify(WordChunk*);

// Whether a lexicon knows the word with the readings it has now. These are then on top.
bool isAccepted(WordChunk*);

// Makes letters and digits of a word agree: "1O5" is a number, "l0ve" is none.

// Whether the chunk stands higher or lower than the other: its class says nothing of that one's.
bool isShiftedAgainst(const SChunk& chunk, const SChunk& other);

void harmoniseClasses(WordChunk&);
int Wd_DigitRuns(WordChunk&);
void Wd_ApostropheLetters(WordChunk&);

// Joins a mark that stands before a Greek vowel with it. True: the word has changed.
bool Wd_GreekAccents(WordChunk&);
// Greek capitals inside a word have no accents.
void Wd_GreekCapitals(WordChunk&);

// Marks the weak chunks, whose readings can't be trusted. True: there is none.
bool Wd_MarkWeakChunks(WordChunk&, bool allUnread, Visit);
// Clears the marks that a lexicon's word outweighs. False: some chunk is still not read well enough for it.
bool Wd_ClearTrustedWeakChunks(WordChunk&, Visit);
// Takes readings away that the lexicon was not sure of. True: there were some.
bool Wd_DropUnsureReadings(WordChunk&);
