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

// How well lines stand in the columns of a tab set.
struct TabSetTrial {
    PageLine *contextFirst, *contextLast; // white outside the set's own lines counts against it
    int score;
    TabSet set;
};

enum class ScoreRule { Plain, EveryTabStop }; // the latter: text in a right column has to start at a tab stop
int Fa_ScoreTabSet(const TabSetTrial&, ScoreRule);
int Fa_GapCoverage(const WhiteMarkup&, const TabSet&); // how much of the gap lies between columns

// The line below belongs to the set's first line rather than that one to the line above.
bool Fa_LineJoinsNext(const TabSet&);
bool Fa_LineFitsTabSet(const PageLine&, const TabSet&);
