#pragma once

// How far the text lines of a page are tilted.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

// The angle (1/32768 of a full turn) by which Ip_RotateSmallAngle straightens the page, positive for text that rises to
// the right, and the confidence from 0 to 100. Every lineStep-th row is looked at. Without enough text both are 0.
int Ip_DetectSkew(IpState& state, const ImageRows& page, int lineStep, int xDpi, int yDpi, int& angle, int& confidence);
