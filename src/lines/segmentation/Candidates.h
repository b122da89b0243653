#pragma once

// Which places may enclose one character.

#include "lines/segmentation/Lattice.h"

void Wc_BuildCandidates(Lattice&);

// For a place that was added: candidates from and to its neighbours, queued to be read.
void Wc_AddCandidatesAt(Lattice&, CutPosition&);

// `width`: columns. The chunk may be null; then the candidate's ink is cut out when it is read.
Candidate& Wc_NewCandidate(Lattice&, CutPosition& start, CutPosition& end, int width, SChunk* chunk);
// Puts every candidate into the lists of its two places.
void Wc_IndexCandidates(Lattice&);
// Null: there is none.
Candidate* findCandidate(const CutPosition& start, const CutPosition& end);

// How little speaks against reading the candidate as one character: less than 1 when clean gaps run through it. Lines
// of broken print (`breakClass`) have such gaps in letters.
float Wc_SpanFactor(const Lattice&, const Candidate&, int breakClass);
