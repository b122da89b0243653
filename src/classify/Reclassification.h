#pragma once

#include "classify/templates/TemplateMatcher.h"
#include "text/Visit.h"

struct SChunk;
struct WordChunk;

// Asks the template matcher and the networks, and adds what they propose as readings. The word may be null. The best
// score added, 0: none. `isTrial`: of a piece that a word is cut into on trial.
int Cls_Reclassify(SChunk*, WordChunk*, Visit, bool isTrial = false);

// Compares the chunk with all templates of these characters only; null or "": of any. The best score added, 0: none.
int Cls_RematchSChunk(SChunk*, WordChunk*, Visit, const char* allowed);

struct ReadingRules {
    int lowestLetter;              // rows
    int leastScore;                // candidates below this score are not worth keeping
    bool isFirstOfWord;            // opening brackets and the like may be read
    bool isLattice;                // the chunk is a trial of the segmentation
    const char* allowed = nullptr; // only these characters; null or "": any
};

// Adds every candidate, and the characters that look like it. Pieces of characters ask the chunk to join its neighbour
// instead. The best score added, 0: none.
int Cls_ApplyCandidates(SChunk&, const CandidateList&, ReadingRules);
