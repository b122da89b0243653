#pragma once

// A second reader for the doubtful words of a finished line. The first one cuts words into letters and learns how this
// page prints them; the line network cuts nothing and has seen much worn print. They seldom make the same mistake, and
// the text wins that both of them and the lexicons have least against.

#include "text/TextLine.h"

class LineAlphabet;

// The line has its confidences, and keeps them. It may be left without words.
void Ln_ProofreadLine(TextLine&);

// Whether the line network is asked at all just now, whether it sees every line, as it doesn't where a region is read
// on trial, and print whose capitals are so many pixels high.
bool hasSecondReader();
bool isProofread();
inline bool isProofreadSize(float capitalHeight) { return capitalHeight >= 8 && capitalHeight <= 600; }
const LineAlphabet& currentAlphabet(); // of the characters that are enabled now
