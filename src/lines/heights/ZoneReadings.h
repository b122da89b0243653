#pragma once

// What a reading says about the place of its ink in the line, and what the ink says.

#include "text/ReadingList.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

// The Shape bits of a reading; those of several characters taken together.
uint32_t shapeOf(const Guess&);

// The top of the letters proper: without accents where the reading has any.
int Ln_ChunkTop(const Guess&, const SChunk&);

// From top to bottom, among letters and digits.
int tallestCharacter(const WordChunk&);

const LineMetrics& metricsOf(const WordChunk&);

// A first idea of a word's lines, from all letters that agree about them.
struct WordMeasure {
    int xLine, baseline, spread, fifth; // fifth: of the height between them
    int quality;                        // 2: from surely placed letters, 1: from their boxes, 0: none
};
WordMeasure Ln_MeasureWord(const WordChunk&);
