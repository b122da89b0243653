// Small print beside what coarse resolutions, grey made of dots and light scans leave of it.
#pragma once

#include "FontList.h"
#include "RandomNumbers.h"
#include "imaging/bitmap/ByteRaster.h"

namespace maker {

struct RestorablePrint {
    ByteRaster seen;  // 1 is ink
    ByteRaster clean; // the same in twice the resolution; letters that touch are parted
};

// A few lines of letters that make no words.
RestorablePrint roughPrint(const FontEntry&, RandomNumbers&);
// Thin strokes are missing. Empty when too many are, or too few.
RestorablePrint faintPrint(const FontEntry&, RandomNumbers&);

}
