#pragma once

#include "text/WordChunk.h"

// Cuts the word's ink anew where its letters touch, and reads the pieces.
void Wc_SegmentByFragmentGroups(WordChunk&, Visit);

// Whether some chunk reads badly and is wide enough for two touching letters, one of which may be narrow, or looks like
// a part of a broken one.
bool mayBeCutWrongly(const WordChunk&);
