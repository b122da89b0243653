#pragma once

// Marks that texts keep from their first sizes, whatever they are joined to.

#include "layout/LA.h"

void markWideRegions(LA&);
void markRightMarginRegions(LA&);
