#pragma once

// Makes regions of the page's blocks, pictures and rulings.

#include "layout/LA.h"

enum class KindsTaken { None, Headlines, All };

void importRegions(LA&, KindsTaken);
void importTextZones(LA&); // all blocks as plain text
