// Plain answers for what the fragments do not do yet.

#include "fragments/DKDecomposer.h"
#include "fragments/strips/FragmentGrouper.h"

// Strokes that run through the letters of a finished line stay with them.
void DKDecomposer::SplitWideFragments() {}

// All lines are straight.
bool FragmentGrouper::TryGroup() { return false; }
