#pragma once

// What stands close above or below.

#include "layout/LA.h"

bool isFlatBelow(const LARgn& a, const LARgn& b); // a line or two close below a, as captions are
bool hasNeighbourBelow(LA&, const LATextRgn&);
bool hasNeighbourAbove(LA&, const LATextRgn&);
void markAboveAndBelow(LA&);
