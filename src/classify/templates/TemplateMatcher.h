#pragma once

// Compares a chunk's picture with the letter templates.

#include "text/Visit.h"

#include <cstdint>
#include <vector>

struct SChunk;
struct WordChunk;

struct MatchCandidate {
    int code;                  // 0 to 276
    bool isSlanted, isUpright; // what its template says of the print
    int score;                 // 0 to 1000
    int network;               // number of the network that confirmed it, 0: none
    int distance;
};

// Best first, one for each code.
struct CandidateList {
    std::vector<MatchCandidate> candidates;
    int scoreMargin = 0; // readings that trail the best by more are not worth keeping
};

// The word may be null; with it, its line says what size letters have there. Later visits take poorer matches. The best
// score, 0: nothing matches.
int Cls_MatchTemplates(CandidateList&, SChunk*, WordChunk*, Visit);
// Looks again with small gaps in the ink closed when the first look finds nothing good.
int Tm_MatchTwice(CandidateList&, SChunk*, WordChunk*, Visit);
// Compares with every template that may stand for one of the characters, however far off; null or "": any character.
int Tm_ScanAllTemplates(CandidateList&, SChunk*, WordChunk*, Visit, const char* allowed);
