#pragma once

// Bands whose columns go on in the band below become one.

#include "imaging/rects/RowRange.h"
#include "layout/LA.h"

using RowRanges = std::vector<RowRange>; // from the top of the page, apart

void mergeBands(LA&, RowRanges bands, int lineGap); // lineGap: white that is higher parts lines

// Blocks of some lines side by side, none nearly as wide as a column below: the authors of an article stand over it.
bool areAuthors(LA&, const RowRange& above, const RowRange& below);

// The rows hold nothing but a heading, and columns start together below it.
bool isArticleHead(LA&, const RowRange&);
