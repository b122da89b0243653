#pragma once

// Large quotations that a magazine sets amid its columns, which go on below them.

#include "layout/LA.h"

// All columns that it lies over make room for it, or it belongs to large type that cuts them in two and is no headline.
// Gives a text around it, null for any other text.
const LATextRgn* textAroundQuotation(LA&, const LATextRgn&);

// The last line ends as the column does, so the sentence may go on elsewhere.
bool fillsLastLine(LA&, const LATextRgn&, const Box& column);
