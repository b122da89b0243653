#pragma once

// Tables of a block that belong together, and with tables of earlier blocks and pages.

#include "format/FormatRecords.h"

inline constexpr size_t mostRelatedColumns = 400, mostRelatedDescriptions = 400, mostRelatedSets = 500;

void Fa_MergeRelations(TabSetArray&);                    // relates the sets whose description is the page's own
ReltRecord* Fa_MatchRelation(TabSet&);                   // that of another set, too; null: the set stands alone
int ScoreRelation(const ReltRecord&, const ReltRecord&); // up to 600
void Fa_MergeRelationInto(ReltRecord& into, const ReltRecord& from, bool splits = false);
// Makes the columns anew from the descriptions.
void Fa_SplitRelation(ReltRecord&);

ReltRecord* Fa_RemoveTabSetFromRelation(TabSet&); // null when the table has ended with it, or there is none
ReltRecord* Fa_FindRelationOfTpd(std::list<ReltRecord>&, const TpdRecord&);
ReltRecord* documentRelationOf(const TpdRecord&);
ReltRecord* documentRelationOf(const ReltRecord&); // the first that shares a description
void joinDocument(std::list<ReltRecord>&);         // empties the list
void Fa_FreeRelations();                           // of the document
