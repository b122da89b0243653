// What the page pipeline does not do yet: regions are only those of the caller.

#include "layout/LayoutAnalysis.h"
#include "pipeline/PageTests.h"
#include "pipeline/RegionMerging.h"
#include "pipeline/RegionSearch.h"

void Pg_ClassifyComponents(PassImages&) {}
bool Pg_AnalyseMaskComponents(PassImages&) { return false; }

bool Pg_ZoneHasText(const Outline&) { return true; }
void Pg_RegisterFoundRegions(const PassImages&) {}
