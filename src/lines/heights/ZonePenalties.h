#pragma once

#include "text/LineZones.h"
#include "text/WordChunk.h"

// Penalises the whole word and marks its zones as done. A lexicon word that changes is one no longer.
void Ln_ZonePenaliseWord(WordChunk&, const LineZones&, int floor);

// For a word without lines of its own: only marks that hang too high or too low.
void Ln_PenaliseByLineMetrics(WordChunk&, int floor, const LineZones&);
