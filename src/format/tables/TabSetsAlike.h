#pragma once

// How the columns and rows of two tab sets stand to each other.

#include "format/FormatRecords.h"

inline const TpdColumn& columnOf(const TabSet& set, size_t index) { return *set.description->columns[index]; }
bool standAlike(const TpdColumn&, const TpdColumn&);

// Where the text of a column stands in line; unset: unknown
int alignedPosition(const TabEntry&);

// Nothing stands between them but perhaps a line that is no running text.
bool areRowsOfOneTable(const TabSet&, const TabSet&);
// Their columns stand one beneath the other.
bool haveSameColumns(const TabSet&, const TabSet&);
// Whether the lower set begins right under the other one, in the same columns: as rows under their heading do.
bool continuesTable(const TabSet& above, const TabSet& below);
