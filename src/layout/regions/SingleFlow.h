#pragma once

// Whether texts stand beside each other.

#include "layout/LA.h"

bool isSingleFlow(LA&); // most text has nothing beside it
