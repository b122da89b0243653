// Plain answers for what the fragments do not do yet.

#include "fragments/DKDecomposer.h"

// Strokes that run through the letters of a finished line stay with them.
void DKDecomposer::SplitWideFragments() {}
