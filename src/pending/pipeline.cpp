// Plain answers for what the page pipeline does not do yet: print is not looked for in pictures, nor are their kinds
// told.

#include "layout/LayoutAnalysis.h"
#include "pipeline/PageTests.h"
#include "pipeline/RegionMerging.h"
#include "pipeline/RegionSearch.h"

bool Pg_AnalyseMaskComponents(PassImages&) { return false; }

void Pg_RegisterFoundRegions(const PassImages&) {}
