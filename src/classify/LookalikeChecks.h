#pragma once

// Looks at the ink again where the best readings look alike.

struct SChunk;

// Tells a full stop from a comma by its shape. The chunk's best score.
int Wd_DecidePointOrComma(SChunk&);

// Orders the readings I, l and 1 by the shape of the stroke's ends. `doubtCapital`: lower an I that looks like a 1. The
// chunk's best score.
int Wd_ResolveIl1Shape(SChunk&, bool doubtCapital);

// Second looks of two small networks at a classified chunk: which accent a letter wears, and which digit it is.
// The resolvers answer the score of the best reading afterwards.
bool Cls_LookalikeCheck(const SChunk* chunk); // worth asking for the accent
int Cls_ResolveLookalikes(SChunk* chunk);
bool Cls_DigitContextCheck(const SChunk* chunk); // worth asking for the digit
int Cls_ResolveDigit(SChunk* chunk);
