#pragma once

// Fits the characters of a word that was found onto the chunks that were read otherwise.

#include "text/SChunk.h"

#include <string>

inline constexpr int mostSearchedChunks = 100;

// Gives the chunks from the first up to `end` the answer's characters. Chunks that it reads as one character are
// joined. False: it doesn't fit, and they stay as they are.
bool Wd_ApplySearchAnswer(SChunk* first, const SChunk* end, const std::string& answer);
