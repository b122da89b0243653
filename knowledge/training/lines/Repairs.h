// What the engine does to a page before it reads it, and the line network gets to see.
#pragma once

#include "Dice.h"
#include "imaging/bitmap/ByteRaster.h"

namespace maker {

// Small print is doubled, broken print often gets wider strokes. The width of the result tells whether it is larger.
ByteRaster repaired(const ByteRaster&, float capitalHeight, Dice&);

}
