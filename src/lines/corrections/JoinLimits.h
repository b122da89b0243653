#pragma once

// How far apart two parts of one word may lie.

#include "text/WordChunk.h"

struct JoinLimits {
    int small;            // always one word
    int ordinary, number; // asks the lexicon; likewise between digits
    int insideNumber;     // digits farther apart are two numbers
    int wide;             // along a row of dots
    bool toLeft, toRight; // a mark that belongs to the word on that side, at any distance
};
JoinLimits Wd_JoinGapLimits(const WordChunk&);

// The neighbours that lie farther away than the word's own letters from each other.
struct JoinSides {
    bool left = true, right = true; // may be joined
};
JoinSides Wd_JoinSides(const WordChunk&);
