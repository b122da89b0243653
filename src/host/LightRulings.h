#pragma once

// Rulings much lighter than the print beside them, as those of many tables are. No limit of grey tells them from the
// paper, but nothing else is as long and thin, and meets others like it or is ink where no print stands beside it.

#include "host/PnmImage.h"

#include <functional>

namespace hostara {

// Calls take(x, y) for their pixels. isInk(x, y) tells what the limits made of a pixel.
void forEachLightRuling(const GreyImage&, int dpi, int grainOfPaper, const std::function<bool(int, int)>& isInk,
                        const std::function<void(int, int)>& take);

}
