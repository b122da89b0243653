#pragma once

#include "text/WordChunk.h"

// A raised or lowered word that stands close to its neighbour is one word with it, as in "10th" or "H2O".
void Ln_JoinShiftedNeighbours(WordChunk*& word);
