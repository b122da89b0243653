#pragma once

// Judges candidates by how they stand in the word: parts of letters and letters that touch read well by themselves.

#include "classify/networks/PlacedLetter.h"
#include "lines/segmentation/Lattice.h"

#include <optional>

// What the network sees of a candidate, which has a chunk. Nothing where the line's heights are not known or the
// network doesn't know the script.
std::optional<PlacedFeatures> Wc_PlacedFeatures(const Lattice&, const Candidate&);
// And what it makes of that.
std::optional<PlacedChances> Wc_JudgeInPlace(const Lattice&, const Candidate&);

// Weighs the readings of a chunk, once after each classification.
void Wc_WeighInPlace(const PlacedChances&, SChunk&);
