#pragma once

// Grows ink into concave corners and along edges.

#include "imaging/Bitmap.h"

namespace FillDirection {
enum { Sideways = 1, UpAndDown = 2, Both = 3 };
}

// Each round sets the blank pixels that match the patterns of the family (1 to 5). The kind must be 3; -1 for others
// and for other families, when the destination is a copy of the source.
int Bm_DirectionalFill(const Bitmap& source, Bitmap& destination, int kind, int family, int direction, int rounds);
