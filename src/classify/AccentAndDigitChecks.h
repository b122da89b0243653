#pragma once

struct SChunk;

// Second looks of two small networks at a classified chunk: which accent a letter wears, and which digit it is.
// The resolvers answer the score of the best reading afterwards.

bool Cls_LookalikeCheck(const SChunk* chunk); // worth asking for the accent
int Cls_ResolveLookalikes(SChunk* chunk);
bool Cls_DigitContextCheck(const SChunk* chunk); // worth asking for the digit
int Cls_ResolveDigit(SChunk* chunk);
