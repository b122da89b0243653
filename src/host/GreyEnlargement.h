#pragma once

// Letters of few pixels keep their shape when a grey image is enlarged before it turns black and white.

#include "host/HostPage.h"
#include "host/PnmImage.h"
#include "host/StrokeWidth.h"

#include <cstdint>
#include <functional>

namespace hostara {

// By how much to enlarge the grey image that turned out so in black and white; 1 when its strokes are wide enough and
// its letters large enough.
int helpfulEnlargement(const BitImage&, const Strokes&);

// Hands over the rows of the image made 2 or 3 times as large, one after the other.
void enlarge(const GreyImage&, int times, const std::function<void(const uint8_t* row)>& take);

}
