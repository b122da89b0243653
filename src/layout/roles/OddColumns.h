#pragma once

// Columns that differ from the others of their band.

#include "layout/LA.h"

bool findOddColumns(LA&, int band); // their texts become insets
