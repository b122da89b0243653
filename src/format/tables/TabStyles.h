#pragma once

// Kinds of tables: their columns and the distance of their rows.

#include "format/FormatRecords.h"

TpdRecord* newTabDescription(); // of the page, without columns
void Fa_ClearTpdSlots(TpdRecord&);

bool Fa_TpdMatch(const TpdRecord&, const TpdRecord&);
bool Fa_TpdMatchSameFont(const TpdRecord&, const TpdRecord&);
TpdRecord* Fa_FindMatchingTpd(const TpdRecord&); // among the kept ones

void Fa_MergeTpd(TpdRecord& from, TpdRecord& into); // into is a kept one
void Fa_MergeTpdAndFree(TpdRecord& from, TpdRecord& into);

void Fa_KeepTpd(TpdRecord&);
void keepKnownTpd(TpdRecord&);  // with the id that it has, its averages shared already
TpdRecord* keptTable(int id);   // null: there is none
void Fa_UnchainTpd(TpdRecord&); // and frees it
void Fa_FreeTpd(TpdRecord&);
void Fa_FreeTpdList();

void Fa_FreeTpdRef(TabSet&);
void leaveTabDescription(TabSet&); // the last set frees it
void Fa_RemoveTabSet(TabSetArray*, int index);
