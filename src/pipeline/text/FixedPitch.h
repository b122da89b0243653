#pragma once

#include "pipeline/text/PrintLines.h"

#include <vector>

// Whether all letters of these lines take the same room, as those of a typewriter or of a program's listing. Looks at
// the page image. False where there are too few to tell.
bool haveFixedPitch(const std::vector<PrintLine>&);
