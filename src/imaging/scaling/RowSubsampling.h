#pragma once

// Narrowing rows without joining them.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// A pixel becomes ink when any of factor (2, 4, 8, 16 or 32) neighbours in its row is ink. Other factors write nothing.
// The destination is at most the source's width / factor wide, rounded up; its height counts.
int Ip_Subsample2(IpState& state, const ImageRows& destination, const ImageRows& source, int factor);
