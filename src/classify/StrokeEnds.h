#pragma once

#include <optional>

struct SChunk;

// How the ends of an upright stroke stick out beyond its middle: one base-3 digit each for the top left, top right,
// bottom left and bottom right end, the first one highest. 0 no, 1 yes, 2 halfway. None: it is no straight stroke.
std::optional<int> strokeEndCode(const SChunk&);
