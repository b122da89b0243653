#pragma once

// The frames that programs draw over a document's links. They are opaque, hug a few letters and often touch them.

#include "host/PnmImage.h"

namespace hostara {

// They become paper.
void removeLinkFrames(GreyImage&);

}
