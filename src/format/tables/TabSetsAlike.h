#pragma once

// Sets of a block that were found apart but are rows of one table take each other's columns.

#include "format/FormatRecords.h"

// Where the text of a column stands in line; unset: unknown
int alignedPosition(const TabEntry&);

// Nothing stands between them but perhaps a line that is no running text.
bool areRowsOfOneTable(const TabSet&, const TabSet&);
// Their columns stand one beneath the other.
bool haveSameColumns(const TabSet&, const TabSet&);
// Whether the lower set begins right under the other one, in the same columns: as rows under their heading do.
bool continuesTable(const TabSet& above, const TabSet& below);

void Fa_HarmoniseMiddleSets(TabSetArray&);  // a set between two that agree takes their alignment
void Fa_AbsorbTabSets(TabSetArray&);        // a set with fewer columns takes those that it lacks, without text
void Fa_UnifyRelationTabSets(TabSetArray&); // related sets take the columns of all of them
