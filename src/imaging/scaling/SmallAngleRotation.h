#pragma once

// Straightening a page in place.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

inline constexpr int largestSmallAngle = 910; // 10 degrees, in 1/32768 of a full turn

// Turns the image about its centre, clockwise for positive angles. What comes in from outside is blank.
// BadAngle beyond the largest angle; BadArgument when only one resolution is 0.
int Ip_RotateSmallAngle(IpState& state, const ImageRows& image, int angle, int xDpi, int yDpi);
