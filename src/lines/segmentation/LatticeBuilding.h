#pragma once

// What a word's lattice starts from: its ink, its chunks, and how its line is printed.

#include "lines/segmentation/Lattice.h"
#include "text/LineZones.h"
#include "text/WordChunk.h"

// False: the word stays as it is.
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
