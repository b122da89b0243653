#pragma once

// A narrow column along one side of the page that is read in one piece, whatever bands the text beside it has.

#include "layout/LA.h"

TextList sideColumn(const LA&, bool atRight); // from the top; empty when there is none

// Gives the column a band of its own, when it holds notes to the text beside it or goes on beside several articles.
// It is on no list while the others have their bands. White that is higher than the gap parts articles.
bool setBeside(LA&, const TextList& column, bool atRight, int articleGap);
