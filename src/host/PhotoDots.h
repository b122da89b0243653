#pragma once

#include "host/PnmImage.h"

namespace hostara {

// Greys as black dots that lie the closer the darker they are, for people to look at. The rows are those of the image
// enlarged so many times, padded as pages are.
std::vector<uint8_t> inDots(const GreyImage&, int enlargement);

}
