#pragma once

// Where a word may be cut: between its chunks, between the pieces of one, and through ink that is too wide for one
// character.

#include "lines/segmentation/Lattice.h"

// Fills the lattice's positions. False: there are none.
void Wc_BuildCutPositions(Lattice&);

// Adds a place between two neighbouring ones, with candidates from and to it.
void Wc_InsertCutPosition(Lattice&, const CutPosition& after, std::unique_ptr<CutPosition>);

std::unique_ptr<CutPosition> Wc_NewCutPosition(int score, std::vector<int> path);
std::unique_ptr<CutPosition> edgeOfWord(int column); // its first or last one

// Finds the ink that the cut crosses and, in blank rows, the nearest ink up to `reach` columns away.
void Wc_MeasureCutPath(const Lattice&, CutPosition&, int reach);

// Sorts the inner cuts from left to right; of two that part the same ink the better one stays.
void Wc_SortAndMergeCuts(const Lattice&, std::vector<std::unique_ptr<CutPosition>>&);

// Adds cuts through ink that is too wide for one character to `cuts`, the last `proposed` of which lie in the same
// chunk, as long as there are fewer than `most`. Cuts stay half a letter apart.
void Wc_AddCutPositions(Lattice&, const SChunk&, int halfLetter, size_t proposed, size_t most,
                        std::vector<std::unique_ptr<CutPosition>>& cuts);

// Cuts what lies between two places, if that costs little enough. `effort`: hundredths of the usual cost of a row.
bool Wc_SplitPart(Lattice&, const CutPosition& left, const CutPosition& right, int effort);

// Cuts between pieces of the chunk's ink that read as characters of their own.
std::vector<std::unique_ptr<CutPosition>> Wc_ProposeCuts(const Lattice&, SChunk&);
