#pragma once

// Whether ink that was gathered as a line looks like one.

#include "imaging/rects/Box.h"

#include <vector>

// Letters stand on a line; blots don't. Few pieces are always given the benefit of the doubt.
bool looksLikeNoise(const std::vector<Box>& pieces);
