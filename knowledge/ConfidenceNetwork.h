// The network that tells how far a reading can be trusted. Its weights are trained on whole pages, which takes the
// whole engine: `train_confidence` makes them.
#pragma once

#include "classify/networks/Network.h"

namespace maker {

Network confidenceNetwork();

}
