#pragma once

// Changing the areas of regions that are already on the page.

#include "imaging/rects/Box.h"

#include <span>

// Merges zones, or other regions of one kind, into the first. Below 0: refused, and nothing has changed. Rulings that
// stand between zones go with them.
struct MergeRules {
    bool takesRulings, staysWhole; // staysWhole: refused when the merged area would fall apart
};
int Pg_MergeZoneList(std::span<const int> handles, MergeRules);

// The region takes in the box, less what others cover.
void Pg_SetObjectBox(int handle, const Box&);
