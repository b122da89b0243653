#pragma once

#include "text/Visit.h"

struct SChunk;
struct WordChunk;

// Asks the template matcher and the networks, and adds what they propose as readings. The word may be null. The best
// score added, 0: none. `isTrial`: of a piece that a word is cut into on trial.
int Cls_Reclassify(SChunk*, WordChunk*, Visit, bool isTrial = false);

// Compares the chunk with all templates of these characters only; null or "": of any. The best score added, 0: none.
int Cls_RematchSChunk(SChunk*, WordChunk*, Visit, const char* allowed);
