#pragma once

// How sure a reading is, judged by a small network from all that is known of it.

#include "text/TextLine.h"
#include "text/WordChunk.h"

// Replaces the score of every best reading of the line by its confidence (0 to 1000), and sets the words'.
void Wd_ScoreLineConfidence(TextLine&);

// Marks weak chunks, and gives a weak word's readings their confidence as scores. True: the word is weak.
bool Wd_ScoreWordConfidence(WordChunk&);
