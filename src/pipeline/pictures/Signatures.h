#pragma once

// Signatures run into the names that are typed below them. The printed lines are cut free of the pen: what is left in
// them can be read as words that are struck out can, and the rest is a drawing.

#include "imaging/bitmap/Bitmap.h"

void cutLinesFromPen(Bitmap& page);
