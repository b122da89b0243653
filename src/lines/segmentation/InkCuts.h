#pragma once

// Cutting through ink, where it is too wide for one character.

#include "lines/segmentation/CutPositions.h"

// Adds cuts inside the chunk to `cuts`, the last `proposed` of which lie in the same chunk, as long as there are fewer
// than `most`. Cuts stay half a letter apart.
void Wc_AddCutPositions(Lattice&, const SChunk&, int halfLetter, size_t proposed, size_t most,
                        std::vector<std::unique_ptr<CutPosition>>& cuts);

// Cuts what lies between two places, if that costs little enough. `effort`: hundredths of the usual cost of a row.
bool Wc_SplitPart(Lattice&, const CutPosition& left, const CutPosition& right, int effort);
