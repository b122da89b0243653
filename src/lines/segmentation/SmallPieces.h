#pragma once

// Specks that stand beside a letter and were cut out with it.

#include "lines/segmentation/Lattice.h"

// Whether the candidate has a piece that may be one. It is asked once.
bool Wc_HasSmallPiece(Lattice&, Candidate&);

// Takes such pieces out of the word, and reads the candidate again.
void Wc_ReexamineCandidate(Lattice&, Candidate&);
