#pragma once

// What the line code and the layout know of a line before it is read.

#include "fragments/FragmentGroupRecord.h"

// Measures the line's box and stats from its main fragments. The skew is that of the zone, in degrees.
void Grp_ComputeLineMetrics(FragmentGroupRecord&, float skew);

// The row at which the letters' bodies start.
inline int Grp_GetSpanStart(const GroupStats& stats) { return stats.baseRow - stats.bodyHeight; }

// The deskewed row on which the letters stand. The line must have been measured.
int deskewedBaseRow(const FragmentGroupRecord&);

// Before a fragment leaves the line's main list: the word that it starts now starts with the next fragment, or ends.
void Grp_FixWordStart(FragmentGroupRecord&, OCR::FragmentList::iterator leaving);

// Puts the fragments of one word into an emptied vector. Returns their box.
Box Frag_CollectGroupFragments(FragmentGroupRecord&, size_t word, OCR::FragmentVector&);
