#pragma once

// Rulings much lighter than the print beside them, as those of many tables are. No limit of grey tells them from the
// paper, but nothing else is as long and thin, and meets others like it.

#include "host/PnmImage.h"

#include <functional>

namespace hostara {

// Calls take(x, y) for their pixels.
void forEachLightRuling(const GreyImage&, int dpi, int grainOfPaper, const std::function<void(int, int)>& take);

}
