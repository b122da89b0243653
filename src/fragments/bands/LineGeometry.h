#pragma once

// Base row, x-height and stroke width of a line, estimated from its fragments.

#include "fragments/FragmentGroupRecord.h"

struct StrokeMeasures {
    int runLength, gapWidth; // means; 0: too few to tell
};

// Counts only what more than `limit` runs, or gaps, tell.
StrokeMeasures Frag_StrokeMeasures(const FragmentRecord&, int limit);

bool Grp_IsHeavyFragment(const FragmentRecord&, const FragmentGroupRecord& line); // far bolder than the line

void Grp_EstimateLineGeometry(FragmentGroupRecord&, int minLineHeight);
void Grp_ComputeStrokeAverages(FragmentGroupRecord&);

// Lines of like size claim the rows between them half and half.
void Grp_AlignLineGeometry(FragmentGroupList&);
