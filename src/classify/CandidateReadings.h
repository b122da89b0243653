#pragma once

// From candidates of the matcher to readings of the chunk.

#include "classify/templates/TemplateMatcher.h"

struct SChunk;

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
