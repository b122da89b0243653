#pragma once

// How far every picture and text may grow before it meets another region or a ruling.

#include "layout/LA.h"

inline constexpr int noLimitBelow = 1222333444;

void computeFreeExtents(LA&);
