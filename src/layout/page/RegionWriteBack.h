#pragma once

// Tells the page what its blocks are, and in which order they are read.

#include "layout/LA.h"

enum class Written { Kinds, Order, All };

void La_WriteBackRegions(LA&, PageAccessTable&, Written);
