#pragma once

// Positions on the page image as the records have them: tenths of a millimetre.

#include "engine/PageGeometry.h"
#include "imaging/rects/Box.h"

inline int tenthsAcross(int pixels) { return tenthsOfMm(pixels, Eng_Page().xDpi); }
inline int tenthsDown(int pixels) { return tenthsOfMm(pixels, Eng_Page().yDpi); }
inline Box tenthsOf(const Box& pixels) {
    return {.left = tenthsAcross(pixels.left),
            .top = tenthsDown(pixels.top),
            .right = tenthsAcross(pixels.right),
            .bottom = tenthsDown(pixels.bottom)};
}
