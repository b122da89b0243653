#pragma once

#include "host/PrintLevels.h"

namespace hostara {

// A blurred scan makes thin strokes and points pale and the ground between close strokes dark, as in the holes of small
// letters. Both still stand out from what is around them, and stand out more afterwards. Paper gets no darker, nor do
// the edges of a marker.
void sharpen(GreyImage& image, const PrintLevels&, int grain);

}
