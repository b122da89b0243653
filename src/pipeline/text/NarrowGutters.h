#pragma once

// The white between columns that stand no further apart than words may, as those of a newspaper do. Reduced images lose
// it, above all where a thin ruling runs down in it.

#include "imaging/bitmap/Bitmap.h"

// At the middle scale. None on pages of a typewriter, whose blanks stand below each other.
Bitmap narrowGutters(const Bitmap& large);
