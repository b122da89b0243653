#pragma once

#include "pipeline/text/PageWhite.h"

#include <vector>

// What parts columns in the mask of the text, at the middle scale. It hangs together however narrow a gutter is and
// however it leans, and takes in the white rows wherever it ends: a headline over two columns would link them.
Bitmap gutterMask(const std::vector<WhiteLane>& gutters);
