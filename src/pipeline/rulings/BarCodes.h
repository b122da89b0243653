#pragma once

// The bars of bar codes pass for rulings, and tear the cells around them.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

// Takes them out of the page. Their boxes.
RectList takeBarCodes(Bitmap& page);
