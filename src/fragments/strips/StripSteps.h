#pragma once

// The steps that follow the text lines of a zone through its strips, in their order.

#include "fragments/strips/StripZone.h"

void LinkStrips(StripZone&);      // joins the pieces of each line
void AssignFragments(StripZone&); // gives the lines their letters
void AbsorbSparseRecords(StripZone&);
void ResolveJunctions(StripZone&);       // parts lines that touch
void ShareSpanningFragments(StripZone&); // letters that no line holds well are cut, or go to the best one
void AssignLeftovers(StripZone&);        // dots and accents
void FinalMerge(StripZone&);             // joins lines that only then can be seen to belong together

enum class StripSide { Left, Right };
inline StripSide opposite(StripSide side) { return side == StripSide::Left ? StripSide::Right : StripSide::Left; }
inline RowRange endOf(const WorkingGroupRecord& line, StripSide side) {
    return (side == StripSide::Left ? line.firstPoint() : line.LastPoint()).rows;
}
// The strip next to that end of the line; it may lie outside of the zone.
inline int stripBeyond(const StripZone& zone, const WorkingGroupRecord& line, StripSide side) {
    return side == StripSide::Left ? zone.StripOfFirstPoint(line) - 1 : zone.StripOfLastPoint(line) + 1;
}

// Common rows, 0 for none.
int Seg_Overlap(RowRange, RowRange);
inline int heightOf(RowRange rows) { return rows.bottom - rows.top + 1; }
