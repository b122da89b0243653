#pragma once

// Looks for the texts that cost least by the line network and their spelling together.

#include "lines/proofreading/FrameChances.h"
#include "lines/proofreading/Spelling.h"

// A few, without blanks at their ends. One may be empty.
std::vector<std::string> likelyTexts(Frames, const Spelling&);
