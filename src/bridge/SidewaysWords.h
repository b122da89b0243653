#pragma once

// Words that run up the page or down it: the titles of a chart's axes, heads of narrow columns, stamps of archives.
// Read as level text they are rubbish, and what stands beside them becomes a column of theirs.

#include "imaging/bitmap/Bitmap.h"

// Takes them off the page. Empty: there are none.
Bitmap takeSidewaysWords(Bitmap& page);
