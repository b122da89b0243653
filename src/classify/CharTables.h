#pragma once

#include "classify/CharTable.h"

#include <string>

// The character tables: one of the shape file (language 0), one for each language, one for each mixed set. One of them
// is active; CharLookups.h answers from it.

// For languages without a file of their own, from the lists of "charsettable.chr".
void Lang_BuildCharTables();
// Makes the table of the region's languages, cut down to the region's character filter, the active one. Where the
// region has no usable set, the table before stays active.
void Lang_BuildRegionCharTable(int region);
void Lang_FreeCharTables();

// Null: there is none. The number of a language, of a mixed set, or 0.
const CharTable* Lang_FindCharTable(int id);
// A string that the variants of the character records name by its index.
const std::string& Lang_VariantString(int index);

// Whether a zone's filter also lets in the characters that look the same as its own.
void Lang_EnableSubstitutions(bool enable);
