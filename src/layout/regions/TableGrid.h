#pragma once

// Rows and columns of a table, from the boxes of its cells.

#include "layout/LA.h"

void buildTableGrids(LA&);
