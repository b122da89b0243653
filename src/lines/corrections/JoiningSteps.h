#pragma once

// The steps that join a word with its neighbours where the gap between them is no space.

#include "text/Visit.h"
#include "text/WordChunk.h"

// How far apart two parts of one word may lie.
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

// The neighbours that join are gone; the word may have to be read again.
void Wd_JoinRightwards(WordChunk&, JoinLimits, Visit);
void Wd_JoinLeftwards(WordChunk&, JoinLimits, Visit);

enum class WordSide { Left, Right };

// Rows of dots, dashes and the like that lead the eye across a line are read in several words: whether one can go on in
// the neighbour on that side.
bool Wd_LeaderRunInNeighbour(const WordChunk&, WordSide, const WordChunk* neighbour);

// Makes the word a row of one mark when it is part of one. False: it is not.
bool Wd_FindLeaderRun(WordChunk&);
