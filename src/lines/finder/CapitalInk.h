#pragma once

// The ink of a large first letter, which stands beside several lines and above another one.

#include "imaging/rects/Box.h"

struct WordChunk;

Box Wc_TallestPiece(const WordChunk&);

// Where the ink of the word's upper third ends: the foot of an A or L may reach below the lines beside it.
int Wc_TopInkRight(const WordChunk&);

// The start of the line below may have come with the letter. It leaves the word and becomes a raw line again.
void Wc_SpillPiecesBelow(WordChunk&);
