#pragma once

// Typical letter sizes and the width of a space, measured from the fragments of a line.

#include "text/TextLine.h"
#include "text/WordChunk.h"

// Measures the words from first to last. Nothing is written when none of them has fragments. The result is the gap
// above which a word ends.
int Ln_ComputeMetrics(const WordChunk* first, const WordChunk* last, LineMetrics&);
