// Small print beside what coarse resolutions and grey made of dots leave of it.
#pragma once

#include "FontList.h"
#include "RandomNumbers.h"
#include "imaging/bitmap/ByteRaster.h"

namespace maker {

struct RoughPrint {
    ByteRaster seen;  // 1 is ink
    ByteRaster clean; // the same in twice the resolution; letters that touch are parted
};

// A few lines of letters that make no words.
RoughPrint roughPrint(const FontEntry&, RandomNumbers&);

}
