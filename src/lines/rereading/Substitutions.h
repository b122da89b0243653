#pragma once

// Other readings for a word that no lexicon knows. Each answers whether the lexicon has accepted one; new readings stay
// as alternatives also when it has not.

struct WordChunk;

bool Wd_TrySplitPairs(WordChunk*);
bool Wd_TryVToY(WordChunk*);
bool Wd_TryLookalikeStrings(WordChunk*);
// Fills the one chunk that has no reading.
bool Wd_TryReclassify(WordChunk*);
