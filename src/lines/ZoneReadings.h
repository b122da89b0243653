#pragma once

// What a reading says about the place of its ink in the line, and what the ink says.

#include "classify/CharLookups.h"
#include "classify/Guess.h"
#include "classify/SChunk.h"
#include "lines/TextLine.h"
#include "lines/WordChunk.h"

#include <string_view>

inline std::string_view nameOf(const Guess& guess) { return reinterpret_cast<const char*>(guess.name); }
inline bool isOneCharacter(const Guess& guess) { return guess.name[0] && !guess.name[1]; }
inline bool startsWith(const Guess& guess, uint32_t charFlags) { return Lang_CharHasFlags(guess.name[0], charFlags); }

// The Shape bits of a reading; those of several characters taken together.
uint32_t shapeOf(const Guess&);

// The top of the letters proper: without accents where the reading has any.
int Ln_ChunkTop(const Guess&, const SChunk&);

const LineMetrics& metricsOf(const WordChunk&);

// A first idea of a word's lines, from all letters that agree about them.
struct WordMeasure {
    int xLine, baseline, spread, fifth; // fifth: of the height between them
    int quality;                        // 2: from surely placed letters, 1: from their boxes, 0: none
};
WordMeasure Ln_MeasureWord(const WordChunk&);
