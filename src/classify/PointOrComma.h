#pragma once

struct SChunk;

// Tells a full stop from a comma by its shape. The chunk's best score.
int Wd_DecidePointOrComma(SChunk&);
