#pragma once

// Halving an image once or several times, with a threshold for each halving.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

#include <span>

// A pixel becomes ink when at least level of its four pixels are ink; any level but 1, 2 and 3 means all four. The
// destination's size counts: it must be at most the source's, halved as often as there are levels (one to four).
int Ip_Reduce(IpState& state, const ImageRows& destination, const ImageRows& source, std::span<const int> levels);
