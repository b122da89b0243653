#pragma once

#include "host/HostPage.h"

namespace hostara {

// The mean width of the strokes in pixels. Wide ink is no stroke, and where hardly any ink is as high as a letter there
// is only dust.
double strokeWidth(const BitImage&);

}
