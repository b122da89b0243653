#pragma once

// Kinds of paragraphs: made from lines, compared, joined, and kept for the session.

#include "format/FormatRecords.h"

// The entry of the line in its block; makes one with a paragraph of that type when there is none. `before` is an entry
// above it, if one is at hand.
BlockEntry* Fa_GetBlockEntry(PageLine&, int type, BlockEntry* before = nullptr);

// A description of the page, from one line.
PpdRecord* Fa_NewParagraph(const PageLine&, int type);
PpdRecord* newDescription(int type);            // without any measure
PpdRecord* copiedDescription(const PpdRecord&); // of the page, with measures of its own

void Fa_SetPpdMode(PpdRecord&, int mode); // only the right edge of that mode stays

bool Fa_PpdMatch(const PpdRecord&, const PpdRecord&);
bool Fa_PpdMatchSameFont(const PpdRecord&, const PpdRecord&);
PpdRecord* Fa_FindEqualPpd(const PpdRecord&); // among the kept ones

void Fa_ExchangeUnsetPpd(PpdRecord&, PpdRecord&);   // what one of them lacks it takes from the other
void Fa_MergePpd(PpdRecord& from, PpdRecord& into); // into is a kept one
void Fa_MergePpdAndFree(PpdRecord& from, PpdRecord& into);

PpdRecord* keptParagraphs(); // the first of the chain
void Fa_KeepPpd(PpdRecord&);
void keepKnownPpd(PpdRecord&);   // with the id that it has, its averages shared already
void Fa_UnchainPpd(PpdRecord&);  // and frees it
void leaveParagraph(PpdRecord&); // the last user frees it
void Fa_FreePpd(PpdRecord&);
void Fa_FreePpdList();

void Fa_FreePpdRef(PpdRef&);
BlockEntry* Fa_FreePpdRefList(BlockEntry&); // the next entry

int nextKeptId();
void useKeptId(int id); // later ones are higher
