#pragma once

// What a word's lattice starts from: its ink, its chunks, and how its line is printed.

#include "lines/segmentation/Lattice.h"

// False: the word stays as it is.
bool Wc_BuildSegmentationContext(Lattice&);

// Ends the chunks that were not chosen.
void Wc_FreeSegmentationContext(Lattice&);
