#pragma once

// Letters of few pixels keep their shape when a grey image is enlarged before it turns black and white.

#include "host/HostPage.h"
#include "host/PnmImage.h"

namespace hostara {

// By how much to enlarge the grey image that turned out so in black and white; 1 when its strokes are wide enough.
int helpfulEnlargement(const BitImage&);

GreyImage enlarged(const GreyImage&, int times);

}
