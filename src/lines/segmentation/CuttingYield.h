#pragma once

// Whether it pays to cut words anew. In noise and halftones that would take minutes and find no letters.

#include "text/WordChunk.h"

// Asked before a word is cut. Where it does not pay, a few words are cut all the same, in case that text follows.
bool Wc_CuttingPays();
void Wc_NoteCutWord(const WordChunk&); // with its new readings
