#pragma once

// Where a line goes on in letters of quite another size, as behind the large number of a headline.

#include "imaging/rects/Box.h"

#include <cstddef>
#include <vector>

// The pieces stand by left edge. Answers the first piece of each part but the first: none in most lines.
std::vector<size_t> Ln_FindSizeChanges(const std::vector<Box>& pieces);
