#pragma once

// Learns letters from readings that were accepted.

#include <cstdint>

struct Guess;
struct SChunk;

// How much an accepted reading proves.
enum class KnownBy { Reading, LexiconWord, Search };

// `signature` tells words apart: evidence from many words is worth more.
void Mpd_LearnChunk(SChunk&, Guess& reading, KnownBy, uint32_t signature);
// Letters that touch are also learnt as one. `first` is cut through ink on its right.
void Mpd_LearnGroup(SChunk& first, KnownBy, uint32_t signature);
