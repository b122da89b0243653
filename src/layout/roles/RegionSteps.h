#pragma once

// Gives texts and pictures their roles: pairs, headers and footers, captions, insets.

#include "layout/LA.h"

void runRegionSteps(LA&);
