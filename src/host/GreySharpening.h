#pragma once

#include "host/PrintLevels.h"

namespace hostara {

// Drawn by a program, not scanned: it has sharp edges, and a ground without grain.
bool isDrawn(const GreyImage&);

// A blurred scan makes thin strokes and points pale and the ground between close strokes dark, as in the holes of small
// letters. Both still stand out from what is around them, and stand out more afterwards. Paper gets no darker, nor do
// the edges of a marker.
void sharpen(GreyImage& image, const PrintLevels&, int grain);

// Each pixel becomes a mean of itself and its neighbours.
void smooth(GreyImage&, int distance = 1); // of the pixels that are mixed

}
