#pragma once

struct SChunk;

// Tells the Cyrillic letters i, n and p apart, which differ only in their middle stroke. 0, or a negative result code.
int Cls_CheckCyrillic(SChunk* chunk);
void Cls_FreeCyrillicNet();
