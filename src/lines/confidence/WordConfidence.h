#pragma once

// How sure a reading is, judged by a small network from all that is known of it.

#include "text/TextLine.h"
#include "text/WordChunk.h"

// A line to write on, with signs that touch it. It was measured, not read, and keeps its scores.
bool isUnderscoreLine(const WordChunk&);

// Replaces the score of every best reading of the line by its confidence (0 to 1000), and sets the words'.
void Wd_ScoreLineConfidence(TextLine&);

// Marks the doubtful letters of the word (Param::WeakConfidence; at 0 none is), and tells whether it has any. Its
// scores stay: the line is judged by them later.
bool Wd_ScoreWordConfidence(WordChunk&);
