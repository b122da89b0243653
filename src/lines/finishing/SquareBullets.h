#pragma once

#include "text/WordChunk.h"

// Reads a full square in front of a line as the bullet of a list. No letter looks like it, so that it would be cut into
// some, or left out as a speck.
void Wd_ReadSquareBullet(WordChunk&);
