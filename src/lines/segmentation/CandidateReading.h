#pragma once

// Cutting a candidate out of the word's ink, and reading it.

#include "lines/segmentation/Lattice.h"
#include "text/Visit.h"

// The best score, before the heights of the line were asked; 0: there is nothing to read.
int Wc_ClassifyCandidate(Lattice&, Candidate&, Visit);

// Gives the candidate a chunk with its ink. False: there is no ink, or so much was cut out of the word already that it
// can't be one.
bool Wc_MakeCandidateChunk(Lattice&, Candidate&);
// Cuts the chunk's raster and box down. False: there is no ink.
bool Wc_CropToInk(SChunk&);
// Notes how much of each fragment is in the candidate's chunk, which has a raster.
void Wc_CandidatePieces(const Lattice&, Candidate&);

// Corrects readings in ways that only make sense for cut ink.
void Wc_CheckCutReadings(Lattice&, const Candidate&);
