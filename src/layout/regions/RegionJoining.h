#pragma once

// Joining texts: their blocks on the page become one and the second region goes; where the page refuses, or a picture
// stands between them, the second region only continues the first.

#include "layout/LA.h"

bool joinRegions(LA&, LATextRgn& a, LATextRgn& b); // true when b is gone
void joinToFirst(LA&, const TextList&);            // one by one
bool joinBlockList(LA&, const TextList&);          // to the first, all at once; false when the page refuses

void joinCutLines(LA&);                  // texts of the same rows with next to nothing between them
void joinTextBlocks(LA&, bool allTypes); // as many as stand free of marked texts, tables and headlines
