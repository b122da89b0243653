#pragma once

// Two short lines beside one that stands at half their height, as on letter paper: their rows don't part all the way
// across the page, and so they come as one. So does a cell of a table half a line above or below the text beside it.

#include "imaging/rects/Box.h"

#include <vector>

enum class RowOfStack { Upper, Across, Lower }; // across: beside both, or out of step

// The pieces stand by left edge, with the slant of their zone taken out. Answers the row of each; none: it is one line.
std::vector<RowOfStack> Ln_FindStackedLines(const std::vector<Box>& pieces);
