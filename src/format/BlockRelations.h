#pragma once

// Tables of a block that belong together, and with tables of earlier blocks and pages.

#include "format/FormatRecords.h"

inline constexpr size_t mostRelatedColumns = 400, mostRelatedDescriptions = 400, mostRelatedSets = 500;

struct ColumnEdges {
    int left, right;
};

struct ReltRecord {
    ReltRecord *next, *prev;
    TabSetArray* owner; // null once it has left its block
    std::vector<TpdRecord*> descriptions;
    std::vector<TabSet*> sets;        // empty once it has left its block
    std::vector<ColumnEdges> columns; // from left to right
    bool isFinal;                     // it joins the document's table that has one of its descriptions
};

// Looks once more at a block's paragraphs for lines that are a table.
void AnalyseBlockRelations(TextBlockRecord&);
// The block's tables join the document's. Afterwards every line is written once: by a set or as text.
void FinishBlockRelations(TextBlockRecord&);

void Fa_MergeRelations(TabSetArray&);
ReltRecord* Fa_MatchRelation(const TabSet&); // null: the set stands alone
void Fa_MergeRelationInto(ReltRecord& into, const ReltRecord& from, bool splits);
void Fa_SplitRelation(ReltRecord&, bool keepsColumns);
ReltRecord* Fa_RemoveTabSetFromRelation(TabSet&); // null when the table has ended with it
ReltRecord* Fa_FindRelationOfTpd(ReltRecord* first, const TpdRecord&);
void Fa_FreeRelations(); // of the document
