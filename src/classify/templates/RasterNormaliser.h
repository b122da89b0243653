// Brings letter images to one small size, whatever size they were printed in.
#pragma once

#include "imaging/bitmap/ByteRaster.h"

// Fills `target`, whose width and height the caller has set, with 0 and 1: a pixel is ink when enough of the area that
// it covers in `source` is. How much is enough rises with the blackness of the source, so that thin print does not
// vanish and heavy print does not fill up. False, with `target` unchanged, when the source has no ink.
bool Rn_Scale(const ByteRaster& source, ByteRaster& target);
