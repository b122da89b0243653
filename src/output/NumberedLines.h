#pragma once

// Text whose lines are numbered at its left, as in transcripts. The numbers are a block of their own in front of it.

#include "output/PageBlocks.h"

bool areNumbers(const TextBlockRecord&);
Blocks takeNumberedLines(Blocks&); // the numbers and the text beside them; nothing when the first block is other text
