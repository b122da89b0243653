#pragma once

// How a word is set, as far as its readings and heights show it.

#include "text/LineZones.h"
#include "text/WordChunk.h"

bool Wc_IsItalicWord(const WordChunk&);
bool Wc_IsWordOfCapitals(const WordChunk&, const LineZones&);
