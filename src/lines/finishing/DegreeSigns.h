#pragma once

#include "text/WordChunk.h"

// Reads the ring of 30°C, which looks like a small o or 0, by its size and place.
void Wd_ReadDegreeSigns(WordChunk&);
