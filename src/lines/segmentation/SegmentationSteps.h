#pragma once

// The steps that cut a word anew; SegmentationRun.cpp has their order.

#include "lines/segmentation/Lattice.h"
#include "text/LineZones.h"
#include "text/WordChunk.h"

#include <vector>

// Whether it pays to cut words anew. In noise and halftones that would take minutes and find no letters.
// Asked before a word is cut: where it does not pay, a few words are cut all the same, in case that text follows.
bool Wc_CuttingPays();
void Wc_NoteCutWord(const Lattice&); // whose word has its new readings

// What a word's lattice starts from: its ink, its chunks, and how its line is printed. False: the word stays as it is.
bool Wc_BuildSegmentationContext(Lattice&);

// Ends the chunks that were not chosen.
void Wc_FreeSegmentationContext(Lattice&);

// Ink of other lines, above or below the word. True: some was found and marked.
bool Wc_MarkStrayFragments(const Lattice&);

// Takes the marked ink out of the word's box and its chunks. When nothing else is in the word, the marks go instead.
void Wc_DropStrayFragments(WordChunk&);

// How a word is set, as far as its readings and heights show it.
bool Wc_IsItalicWord(const WordChunk&);
bool Wc_IsWordOfCapitals(const WordChunk&, const LineZones&);

// The characters of a typewritten word stand in the places of the line's grid. Fills the lattice's positions and
// candidates, one for each place. False: the line has no grid.
bool Wc_BuildGridCuts(Lattice&);

// A way through the lattice that spells a word of the lexicons, with the reading of each candidate.
struct KnownWord {
    std::vector<Candidate*> path;
    std::vector<Guess*> readings;
    int mean = 0; // of its points, as PathTable counts them
};

// The best one; without a path when there is none.
KnownWord findKnownWord(const Lattice&);

struct ScoredPath {
    std::vector<Candidate*> candidates;
    std::vector<int> scores;
};

// Looks again at the weakest places of the best path: whether their ink reads better parted or joined otherwise.
void Wc_EvaluatePath(Lattice&, ScoredPath&);

// How well the ink between two places reads as two characters: the score of the worse one.
int Wc_BestSplitScore(Lattice&, const CutPosition& start, const CutPosition& end);

// Whether the candidate has a piece that may be a speck beside the letter. It is asked once.
bool Wc_HasSmallPiece(Lattice&, Candidate&);

// Takes such pieces out of the word, and reads the candidate again.
void Wc_ReexamineCandidate(Lattice&, Candidate&);
