#pragma once

// Finds the columns of every band, and puts its texts in order once more along them.

#include "layout/LA.h"

void processColumns(LA&); // needs the bands and a reading order; fills bandColumns
