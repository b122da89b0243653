#pragma once

// Bands whose columns go on in the band below become one.

#include "layout/LA.h"

void mergeBands(LA&, int lineGap); // lineGap: as far as a ruling may stand off the texts that it parts
