#pragma once

// Black and white as the eye sees it from afar, where dots are grey.

#include "host/PnmImage.h"
#include "imaging/bitmap/Bitmap.h"

// How dense the ink is around each pixel, up to 255. Dots that are so far apart blur.
hostara::GreyImage inkDensity(const Bitmap&, double distance);
