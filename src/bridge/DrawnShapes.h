#pragma once

// The ovals, diamonds and linked boxes of a flow chart, with what hangs on them. Each would be one piece with its
// words, too large for any letter. So they are off the page until the words are read.

#include "imaging/bitmap/Bitmap.h"

Bitmap takeDrawnShapes(Bitmap& page); // empty: there are none
