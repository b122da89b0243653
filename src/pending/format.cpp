// Plain answers for what format analysis does not do yet: no table is looked for.

#include "format/TabSetColumns.h"
#include "format/TabSetSearch.h"

void Fa_BuildRegionTabSets(GapRegion&, TabSetArray&) {}
TabSet* Fa_StoreTabSet(const TabSet&, TabSetArray&) { return nullptr; }
int Fa_ColumnLeftBound(const PageLine& first, int) { return first.left; }
int Fa_ColumnRightBound(const PageLine& first, int) { return first.right; }
ColumnVerdict Fa_ColumnGapVerdict(std::span<const GapColumn>, size_t, PageLine&, int) { return ColumnVerdict::MayStay; }
