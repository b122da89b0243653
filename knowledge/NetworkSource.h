// Networks that are kept as source files.
#pragma once

#include "classify/networks/Network.h"

#include <string>

namespace maker {

// A header with the weights of a network of two layers. `remark` tells where they come from.
std::string sourceOf(const Network&, const std::string& remark);

}
