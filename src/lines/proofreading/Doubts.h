#pragma once

// Which words are worth a second reading. On clean pages that is a quarter of the text, with nearly all mistakes.

#include "lines/proofreading/Passage.h"

#include <vector>

// The doubtful parts of a row, from left to right. Its words have their confidences.
std::vector<Words> doubtfulPassages(Words row);
