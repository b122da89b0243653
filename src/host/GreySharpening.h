#pragma once

#include "host/PnmImage.h"

namespace hostara {

// A blurred scan makes thin strokes and points pale and the ground between close strokes dark, as in the holes of small
// letters. Both still stand out from what is around them, and stand out more afterwards. What is darker by no more than
// the paper's grain stays.
void sharpen(GreyImage& image, int grain);

}
