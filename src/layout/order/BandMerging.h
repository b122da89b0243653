#pragma once

// Bands whose columns go on in the band below become one.

#include "imaging/rects/RowRange.h"
#include "layout/LA.h"

using RowRanges = std::vector<RowRange>; // from the top of the page, apart

void mergeBands(LA&, RowRanges bands, int lineGap); // lineGap: white that is higher parts lines
