#pragma once

// Words below each other at even distances. All lengths are those of the large image.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "pipeline/PassSettings.h"

#include <vector>

using Words = std::vector<Box>;

Words wordsOf(const Bitmap& large, const PassSettings&);
Box boxAround(const Words&);

// Of words from top to bottom, the longest stretch in which each stands one step below the last, or two where one is
// lost.
Words evenlySpaced(const Words& column);

void fillOfLarge(Bitmap& mask, const Box&); // a mask at the middle scale
