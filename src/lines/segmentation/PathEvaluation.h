#pragma once

// Looking again at the weakest places of the best path: whether their ink reads better parted or joined otherwise.

#include "lines/segmentation/Lattice.h"

// The path's candidates with their scores.
struct ScoredPath {
    std::vector<Candidate*> candidates;
    std::vector<int> scores;
};

void Wc_EvaluatePath(Lattice&, ScoredPath&);

// How well the ink between two places reads as two characters: the score of the worse one.
int Wc_BestSplitScore(Lattice&, const CutPosition& start, const CutPosition& end);
