#pragma once

// Small pictures of letters: the ink in cells of their quarters, counted outward from the middle.

#include "text/MpdRecord.h"

#include <optional>

struct SChunk;

// The chunk's own picture, made when it has none.
const MpdTemplate& templateOf(SChunk&);
// A copy that stays when the page's pictures go.
MpdTemplate* keptCopy(const MpdTemplate&);

struct DistanceLimits {
    int scale;      // of the distances
    int acceptable; // the answer is not above it
};
std::optional<int> templateDistance(const MpdTemplate& a, const MpdTemplate& b, DistanceLimits);

// Pixels of a cell.
int cellWidth();
int cellHeight();
