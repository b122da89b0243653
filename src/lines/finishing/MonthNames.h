#pragma once

#include "text/WordChunk.h"

// Whether the word is the English name of a month, in full or shortened. Null is none.
bool isMonth(const WordChunk*);
