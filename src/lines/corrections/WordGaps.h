#pragma once

// The white between the letters of a word and to its neighbours, as the eye sees it: without what slanted letters lean
// over it.

#include "text/WordChunk.h"

#include <optional>
#include <vector>

struct WordGaps {
    std::optional<int> before, after; // to neighbours that were read
    std::vector<int> inside;          // between each chunk and the next
};

// Both have chunks. The left word is the owner of the gap.
int gapBetweenWords(const WordChunk& left, const WordChunk& right);

WordGaps Wd_FillGapTable(const WordChunk&);

// The smallest gap that can part two words within this one.
int Wd_SpaceWidth(const WordChunk&);
