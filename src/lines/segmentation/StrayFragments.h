#pragma once

// Ink of other lines, above or below the word.

#include "lines/segmentation/Lattice.h"

// True: some was found and marked.
bool Wc_MarkStrayFragments(const Lattice&);

// Takes the marked ink out of the word's box and its chunks. When nothing else is in the word, the marks go instead.
void Wc_DropStrayFragments(WordChunk&);
