#pragma once

// Letters of a grey scan keep their shape when it is turned before it becomes black and white.

#include "host/HostPage.h"
#include "host/PnmImage.h"

namespace hostara {

GreyImage turned(const GreyImage&, const Turning&); // as large as before; at its edges the ground goes on

}
