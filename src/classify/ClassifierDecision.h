#pragma once

#include "text/Visit.h"

struct SChunk;
struct WordChunk;

// Usual: the matcher is asked where learnt letters don't settle it. Again: whenever the readings aren't good enough.
// Trial: likewise, for a piece that a word is cut into to see what it reads as.
enum class ChunkReading { Usual, Again, Trial };

// Reads a chunk with everything there is: learnt letters, templates, networks, and the checks of look-alikes. Keeps
// readings that are good enough. The best score, 0 to 1000.
int Cls_ClassifySChunk(WordChunk*, SChunk*, Visit, ChunkReading);

// Adds readings of letters that were learnt on the page. Their best score, 0: none above the minimum.
using LearntLetterCheck = int (*)(SChunk&, const WordChunk&, int minimum, Visit);
void Cls_SetLearntLetters(LearntLetterCheck); // null: none were learnt
