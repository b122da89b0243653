#pragma once

// Rows of dots, dashes and the like that lead the eye across a line, and are read in several words.

#include "lines/corrections/ChunkReadings.h"

// Whether the row can go on in the neighbour on that side.
bool Wd_LeaderRunInNeighbour(const WordChunk&, WordSide, const WordChunk* neighbour);

// Makes the word a row of one mark when it is part of one. False: it is not.
bool Wd_FindLeaderRun(WordChunk&);
