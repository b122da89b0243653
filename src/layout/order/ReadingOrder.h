#pragma once

// The order in which the page is read: headers, then band by band down each column, captions and insets, footers.

#include "layout/LA.h"

void buildReadingOrder(LA&);  // up to the body
void orderBodyAgain(LA&);     // after types and columns changed
void finishReadingOrder(LA&); // what follows the body, and all that is left

void sortByReadingPosition(LA&, TextList&); // each after those above it, else from the left
