#pragma once

// The readings of a chunk, best first.

#include "classify/Guess.h"

struct SChunk;

int Lex_RegisterGuessPool();
Guess* Lex_AllocGuess(); // an empty reading
void Lex_FreeGuess(Guess*);

// Adds a reading, or strengthens one of the same name. Null: the character may not be read on this page. The pair may be
// null; `bits` are of Evidence.
Guess* Lex_InsertGuess(SChunk*, const char* name, const CodePair*, int score, int reason, uint32_t bits);
// Takes over a ready record. The reading that now stands for it.
Guess* Lex_InsertGuessRecord(SChunk*, Guess*);

// Gives the reading the best score and the first place.
void Sc_PromoteToFront(SChunk*, Guess*, int reason, uint32_t bits);
// Puts `favoured` before `rival`; null: the character `code` is added for it. The chunk's best score.
int Sc_PromoteGuess(SChunk*, Guess* favoured, Guess* rival, int code, int reason);
