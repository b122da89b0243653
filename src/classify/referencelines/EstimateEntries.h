#pragma once

// The pieces that the lines of an estimate are made of.

#include "classify/referencelines/ReferenceLines.h"

void freeLine(EstEntry*& line);

// The piece that says most about the line at x, null in an empty line.
const EstEntry* Est_FindEntry(const EstEntry* line, int x);
// The value of an entry's line at x. Gaps between words have no slope.
int valueAt(const Estimate&, int line, const EstEntry&, int x);

// Drops first pieces that lie too close to another line to be right. For lines of one piece.
void Est_PruneLines(Estimate&);

// Whether both can be pieces of the same line.
bool Est_CanMerge(const Estimate&, int line, const EstEntry& a, const EstEntry& b);
// Makes `into` cover both. The caller frees the other.
void Est_MergeEntry(Estimate&, int line, EstEntry& into, const EstEntry& other);
// Joins pieces that lie on one line, once the slope is known.
void Est_MergeNeighbours(Estimate&);
