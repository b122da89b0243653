#pragma once

// Joins a word with its neighbours where the gap between them is no space.

#include "lines/corrections/ChunkReadings.h"
#include "lines/corrections/JoinLimits.h"
#include "text/Visit.h"

// The neighbours that join are gone; the word may have to be read again.
void Wd_JoinRightwards(WordChunk&, JoinLimits, Visit);
void Wd_JoinLeftwards(WordChunk&, JoinLimits, Visit);

// Rows of dots, dashes and the like that lead the eye across a line, and are read in several words:
// whether one can go on in the neighbour on that side.
bool Wd_LeaderRunInNeighbour(const WordChunk&, WordSide, const WordChunk* neighbour);

// Makes the word a row of one mark when it is part of one. False: it is not.
bool Wd_FindLeaderRun(WordChunk&);
