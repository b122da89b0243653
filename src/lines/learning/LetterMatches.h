#pragma once

// Which learnt letters a chunk looks like.

#include "text/MpdRecord.h"

#include <vector>

struct SChunk;

struct LetterMatch {
    MpdRecord* letter;
    int distance;
};

// The closest three with different readings, the closest first.
std::vector<LetterMatch> Mpd_FindMatches(SChunk&, int furthest);
