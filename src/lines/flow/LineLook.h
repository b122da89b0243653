#pragma once

// Whether ink that was gathered as a line looks like one.

#include "imaging/rects/Box.h"

#include <vector>

// Letters stand on a line; blots don't. Few pieces are always given the benefit of the doubt.
bool looksLikeNoise(const std::vector<Box>& pieces);

// Half of all the heights belongs to pieces up to this one: among specks, a few large letters count more than they do.
int usualLetterHeight(const std::vector<Box>&);
