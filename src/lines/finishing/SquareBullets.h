#pragma once

#include "text/WordChunk.h"

// Reads a full square in front of a line as the bullet of a list, and an empty one as a check box. No letter looks like
// them, so that it would be cut into some, or left out as a speck.
void Wd_ReadSquareBullet(WordChunk&);
