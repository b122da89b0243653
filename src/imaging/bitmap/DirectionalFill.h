#pragma once

// Grows ink into concave corners and along edges.

#include "imaging/bitmap/Bitmap.h"

// Which steps of a family run: in families 1, 2 and 4 odd steps grow up and down, even ones sideways.
namespace FillSteps {
enum { Even = 1, Odd = 2, All = 3 };
}

// Each round sets the blank pixels that match the patterns of the family (1 to 5). The kind must be 3; -1 for others
// and for other families, when the destination is a copy of the source.
int Bm_DirectionalFill(const Bitmap& source, Bitmap& destination, int kind, int family, int steps, int rounds);
