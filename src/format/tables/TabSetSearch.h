#pragma once

// Looks for runs of lines that stand in the same columns.

#include "format/tables/GapColumns.h"

// Finds and stores the tab sets of the region's lines; they have no description yet.
void Fa_BuildRegionTabSets(GapRegion&, TabSetArray&);

// Stores a copy in the order of lines. Null: the block has all the sets that it may have.
TabSet* Fa_StoreTabSet(const TabSet&, TabSetArray&);
