#pragma once

// Upright rulings between the columns of a band.

#include "layout/LA.h"

void findRuledSeparators(LA&); // isRuled of every band: all its columns are parted by rulings
