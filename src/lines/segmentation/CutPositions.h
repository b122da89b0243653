#pragma once

// Where a word may be cut: between its chunks, between the pieces of one, and through ink that is too wide for one
// character.

#include "lines/segmentation/Lattice.h"

// Fills the lattice's positions. False: there are none.
void Wc_BuildCutPositions(Lattice&);

// Adds a place between two neighbouring ones, with candidates from and to it.
void Wc_InsertCutPosition(Lattice&, const CutPosition& after, std::unique_ptr<CutPosition>);

std::unique_ptr<CutPosition> Wc_NewCutPosition(int score, std::vector<int> path);
