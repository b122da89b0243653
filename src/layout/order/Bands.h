#pragma once

// Cuts the page into bands: stretches in which text flows in one arrangement of columns.

#include "layout/LA.h"

void findBands(LA&); // sets bandCount and the band of every text
