#pragma once

#include "host/HostPage.h"
#include "host/PrintLevels.h"

#include <functional>
#include <optional>

namespace hostara {

// Squares, lines or waves that are printed on paper in a pale grey of their own tie the letters upon them together. The
// image without them, if it has any.
std::optional<GreyImage> withoutPattern(const GreyImage&, const PrintLevels&,
                                        const std::function<BitImage()>& inBlackAndWhite);

}
