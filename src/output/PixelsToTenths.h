#pragma once

// Positions on the page image as the records have them: tenths of a millimetre.

#include "engine/PageGeometry.h"
#include "imaging/rects/Rect.h"

inline int tenthsAcross(int pixels) { return tenthsOfMm(pixels, Eng_Page().xDpi); }
inline int tenthsDown(int pixels) { return tenthsOfMm(pixels, Eng_Page().yDpi); }
inline Rect tenthsOf(const Rect& pixels) {
    return {tenthsAcross(pixels.left), tenthsDown(pixels.top), tenthsAcross(pixels.right), tenthsDown(pixels.bottom)};
}
