#pragma once

// The marks between the axes of a chart would pass for letters. So they are off the page while its words are read, but
// not when its regions are looked for.

#include "imaging/bitmap/Bitmap.h"

Bitmap takeChartMarks(Bitmap& page); // once its rulings are known; empty: there are none
