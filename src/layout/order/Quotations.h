#pragma once

// Large quotations that a magazine sets amid its columns, which go on below them.

#include "layout/LA.h"

// The text makes room for it on both sides, or it is of large type and no headline. Gives a text above or below it,
// null for any other text.
const LATextRgn* textAroundQuotation(LA&, const LATextRgn&);

// The last line ends as the column does, so the sentence may go on elsewhere.
bool fillsLastLine(LA&, const LATextRgn&, const Box& column);
