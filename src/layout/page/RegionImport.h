#pragma once

// Makes regions of the page's blocks, pictures and rulings.

#include "layout/LA.h"

enum class KindsTaken { Headlines, All };

void La_ImportRegions(LA&, PageAccessTable&, KindsTaken);
void La_ImportTextZones(LA&, PageAccessTable&); // all blocks as plain text

// Tells the page what its blocks are, and in which order they are read.
enum class Written { Kinds, Order, All };

void La_WriteBackRegions(LA&, PageAccessTable&, Written);
