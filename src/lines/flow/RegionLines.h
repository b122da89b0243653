#pragma once

// The finished lines of each region, from top to bottom, until they are handed out.

#include "text/TextLine.h"

#include <vector>

struct RegionObject;

std::vector<RegionObject*> zonesInOrder();

// Files the line in the region of its first word, once.
void fileLine(TextLine&);

// Takes a line out of its region, which keeps the others.
void unlinkFiledLine(TextLine&, int region);
