#pragma once

// Blanks that stand below each other look like the white between columns, most of all the wide ones of a typewriter.
// White that is no wider than the blanks of its page parts columns only where it runs on between many lines.

#include "imaging/bitmap/Bitmap.h"

// The print, at the middle scale, with its blanks as ink, but for those at a gutter
Bitmap withBlanksFilledIn(const Bitmap& print, const Bitmap& large);
