#pragma once

// Whether texts stand beside each other.

#include "layout/LA.h"

bool isSingleFlow(LA&);       // most text has nothing beside it
void markSideNeighbours(LA&); // what links.hasLeft to hasWideRight say of wide body texts
