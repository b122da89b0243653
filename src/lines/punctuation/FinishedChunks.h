#pragma once

// Chunks of finished words, whose images are released.

#include "imaging/rects/BoxUnion.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <utility>

// The chunk after this one is gone, and its ink counts as this one's.
inline void absorbNext(SChunk& chunk) {
    SChunk* absorbed = std::exchange(chunk.next, chunk.next->next);
    absorbed->next = nullptr;
    Box_Union(chunk.box, absorbed->box);
    chunk.pieces += absorbed->pieces;
    chunk.ink += absorbed->ink;
    chunk.strokeWidth = std::max(chunk.strokeWidth, absorbed->strokeWidth);
    Sc_Destroy(absorbed);
}

inline bool isText(const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Digit); }
