#pragma once

#include "text/CharTable.h"

#include <memory>
#include <string>
#include <vector>

// The character tables: one of the shape file (language 0), one for each language, one for each mixed set. One of them
// is active; CharLookups.h answers from it.

// For languages without a file of their own, from the lists of "charsettable.chr".
void Lang_BuildCharTables();
// Makes the table of the region's languages, cut down to the region's character filter, the active one. Where the
// region has no usable set, the table before stays active.
void Lang_BuildRegionCharTable(int region);
void Lang_FreeCharTables();
// Where the table was active, the shape file's takes its place.
void Lang_DropCharTable(int id);
// Null: nothing is enabled or known.
void Lang_ActivateCharTable(const CharTable* table);

// Null: there is none. The number of a language, of a mixed set, or 0 for the shape file's.
CharTable* Lang_FindCharTable(int id);
// The table belongs to the registry from here on; one of the same number goes.
CharTable& Lang_StoreCharTable(std::unique_ptr<CharTable> table);
// A base letter with its accented forms, from the shape file; null when it has none.
const ConfusionEntry* Lang_FindAccentGroup(int baseLetter);

// The strings that variants name by their index. The shape file brings them, each language file may add some.
const std::string& Lang_VariantString(int index);
const std::vector<std::string>& Lang_VariantStrings();
void Lang_SetVariantStrings(std::vector<std::string> strings);

namespace WindowsPage {
enum { Central = 1250, Cyrillic, Western, Greek };
}
// Of the shape file read last.
int Lang_CodePage();
inline bool Lang_IsLatinScript() {
    return Lang_CodePage() != WindowsPage::Cyrillic && Lang_CodePage() != WindowsPage::Greek;
}
void Lang_SetCodePage(int codePage);
uint8_t Lang_CodeOf(char16_t character); // 0: the code page has none

// Whether a zone's filter also lets in the typographic forms of its own signs, and ligatures of its own letters.
void Lang_EnableSubstitutions(bool enable);
