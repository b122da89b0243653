#pragma once

// Checks every reading of a word against the heights at which its line's letters start and end.

#include "text/LineZones.h"
#include "text/WordChunk.h"

void Ln_ZonePass(WordChunk*& word, Visit);

// Zones from the word's own readings. `resolve`: a missing line may be ruled out. False: tops or bottoms stay open.
bool Ln_EstimateZones(WordChunk*, bool resolve, LineZones&);

// Zones from the reference lines of the word and its line. False: tops or bottoms are missing.
bool Ln_EstimateZonesFor(WordChunk*, LineZones&, void (*afterEstimate)(WordChunk* word, WordChunk* subject));

// Marks the readings of a chunk that stand higher or lower than the zones say: superscripts and the like.
void Ln_MarkShifted(SChunk&, const WordChunk&, const LineZones&);

// Lowers the readings that do not fit, from a chunk to the word's end; those below the floor go. `isClose`: the word
// follows its neighbour closely. `checkHeights`: small letters must not be too tall.
void Ln_ApplyZonePenalties(WordChunk*, SChunk* first, int floor, const LineZones&, bool isClose, bool checkHeights);

// Penalises the whole word and marks its zones as done. A lexicon word that changes is one no longer.
void Ln_ZonePenaliseWord(WordChunk&, const LineZones&, int floor);

// For a word without lines of its own: only marks that hang too high or too low.
void Ln_PenaliseByLineMetrics(WordChunk&, int floor, const LineZones&);
