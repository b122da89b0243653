#pragma once

struct SChunk;

// Tells b from h by the bottom of the shape. Needs the chunk's stroke width. Answers the score that the first reading
// had before.
int Cls_ResolveBh(SChunk* chunk);
