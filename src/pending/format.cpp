// Plain answers for what format analysis does not do yet: every line is a paragraph, and no table is looked for.

#include "format/BlockRelations.h"
#include "format/BlockTabSets.h"
#include "format/GapMarks.h"
#include "format/ParagraphAnalysis.h"
#include "format/TabSetSearch.h"

void Fa_MarkGapsAndColumns(TextBlockRecord&) {}
bool Fa_FindGapRegion(PageLine&, GapRegion&, LineSpacing, bool) { return false; }
void Fa_BuildRegionTabSets(GapRegion&, TabSetArray&) {}

void Fa_BlockTabSetPass(TextBlockRecord&) {}
void AnalyseBlockRelations(TextBlockRecord&) {}
void FinishBlockRelations(TextBlockRecord&) {}
ReltRecord* Fa_RemoveTabSetFromRelation(TabSet&) { return nullptr; }
void Fa_FreeRelations() {}

void AnalyseBlockFormat(TextBlockRecord&) {}
