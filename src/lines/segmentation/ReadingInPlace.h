#pragma once

// Judges candidates by how they stand in the word: parts of letters and letters that touch read well by themselves.

#include "classify/networks/PlacedLetter.h"
#include "lines/segmentation/Lattice.h"

#include <optional>

// What the network makes of a piece of ink in this box of the page. In a file of its own: training puts another in its
// place.
std::optional<PlacedChances> Wc_JudgeInPlace(const PlacedFeatures&, const Box&);

// To be called before candidates are judged, and again when the word's ink has changed.
void Wc_PlaceLetters(Lattice&);

// Of a candidate that has a chunk. Nothing where the height of letters is not known or the network doesn't know the
// script.
std::optional<PlacedChances> Wc_JudgeCandidate(Lattice&, const Candidate&);

// How likely the reading is, in thousandths.
int Wc_ChanceOf(const PlacedChances&, const Guess&);

// Weighs the readings of a chunk, once after each classification.
void Wc_WeighInPlace(const PlacedChances&, SChunk&);

// The same for the letters of a word that needs no cuts, as far as they are in doubt.
void Wc_JudgeUncutLetters(WordChunk&);
