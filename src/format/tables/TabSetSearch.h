#pragma once

// Looks for runs of lines that stand in the same columns.

#include "format/FormatRecords.h"
#include "format/tables/GapColumns.h"

// Finds and stores the tab sets of the region's lines; they have no description yet.
void Fa_BuildRegionTabSets(GapRegion&, TabSetArray&);

// Stores a copy in the order of lines. Null: the block has all the sets that it may have.
TabSet* Fa_StoreTabSet(const TabSet&, TabSetArray&);

// The line from which on the set is another one, as its lines have columns of their own. Null: it stays whole, though
// its last lines may have been cut off.
PageLine* Fa_SplitTabSet(TabSet&);

// Leaves the rows of tables: text between and beside them goes, and columns that only such text has made.
void keepTables(TabSetArray& found);
