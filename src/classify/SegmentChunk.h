#pragma once

// Making and ending chunks and the links to their ink.

#include "classify/SChunk.h"

int Sc_RegisterPools();
SChunk* Sc_Alloc(); // an empty chunk
Comb* Sc_NewComb();
void Sc_FreeComb(Comb*);
void Sc_FreeImage(SChunk*);
void Sc_Destroy(SChunk*);      // with all that it owns; the fragments stay
void Sc_DestroyChain(SChunk*); // with every chunk after it
