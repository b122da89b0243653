#pragma once

#include "pipeline/text/PrintLines.h"

#include <vector>

// Typed print: all its letters take the same room, as those of a typewriter or of a program's listing. These look at
// the page image, whose pixels they count in.

int pitchOf(const std::vector<PrintLine>&); // 0 for other print, or where there is too little to tell
inline bool areTyped(const std::vector<PrintLine>& lines) { return pitchOf(lines) > 0; }

// Blanks below each other leave so much white at most, and columns more.
inline int widestTypedBlank(int pitch) { return 8 * pitch / 5; }

// Running text: each line ends where the next word has no room. Those of lists begin alike, or are single words.
bool areTypedText(const std::vector<PrintLine>&);
