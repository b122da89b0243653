#pragma once

// Words below each other at even distances. All lengths are those of the large image.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "pipeline/PassImages.h"
#include "pipeline/PassSettings.h"

#include <vector>

using Words = std::vector<Box>;

Words wordsOf(const Bitmap& large, const PassSettings&);

// Of words from top to bottom, the longest stretch in which each stands one step below the last, or two where one is
// lost.
Words evenlySpaced(const Words& column);

// The column, a mask at the middle scale, is read by itself, with some white beside it.
void partFromText(PassImages&, const Bitmap& column);
