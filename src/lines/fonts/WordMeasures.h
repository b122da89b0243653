#pragma once

// What the sizes and readings of a word's letters say of its font.

#include "lines/fonts/FontRecord.h"

struct Guess;
struct SChunk;
struct WordChunk;

// Which readings count. Those of drop capitals do whatever their score.
enum class Readings { Scored, Any };
Readings readingsOf(const WordChunk&);

// The chunk's first reading, when it counts; else null.
const Guess* scoredReading(const SChunk&, Readings);
// Neither raised nor lowered.
bool isOnTheLine(const Guess&);
// A letter or digit.
bool isMeasurable(int code);
// The reading of a chunk that can be measured, else null.
const Guess* usableReading(const SChunk&, Readings);

// Adds heights, widths and what the line says of its pitch. With `insists` some height comes out of every word that
// was read.
void Font_MeasureWord(const WordChunk&, Readings, bool insists, FontRecord& measured);
