#pragma once

// Signs that are read while a word is cut into chunks: no later step could tell them from letters.

#include "text/WordChunk.h"

// A row of dots or dashes that leads the eye across the line is kept as one chunk with one fragment. A word that only
// looked like one loses its mark.
void Sc_CollapseRepeats(WordChunk&);

// Reads a full square or a small ring in front of a line as the bullet of a list, and an empty square or the
// round button of a form as a check box. They would be cut into letters, or left out as specks. A figure or letter
// alone in its box is no tick, and loses the box.
void Wd_ReadSquareBullet(WordChunk&);

// Whether the ink is the frame of a check box, empty or ticked, beside letters of that height.
bool isCheckBox(const ScanFragment&, int letterHeight);

// Tells slashes from 1, l and I by how far their ink leans, so that no later step has to choose among equal scores.
void Wd_JudgeStrokesByLean(WordChunk&);

// Reads the ring of 30°C, which looks like a small o or 0, by its size and place.
void Wd_ReadDegreeSigns(WordChunk&);
// As the ring of a degree sign. Raised figures are higher than wide.
bool isRound(const Box&);

// Reads § by the closed loop between its two bows, and € behind a figure by its two bars. In many a face nothing else
// tells them from S, $ and 6.
void Wd_ReadSectionSigns(WordChunk&);
// How many strokes stand one above the other in the middle of its width.
int strokesAcrossMiddle(const ScanFragment&);

// Makes one sign of the small raised letters TM that end a word.
void Wd_ReadTradeMarkSign(WordChunk&);
