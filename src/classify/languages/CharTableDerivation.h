#pragma once

#include "text/CharTable.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct CharsetLists;

// Tables made from tables. None of these touches the active table.

std::unique_ptr<CharTable> Lang_CopyCharTable(const CharTable& base);
// Cuts a copy of the shape file's table down to the letters of one language; signs and digits stay.
void restrictToLetters(CharTable& table, const CharsetLists& lists, int codePage);
// Adds what the source has and the target lacks.
void Lang_MergeCharTable(CharTable& target, const CharTable& source);
void Lang_CopyMissingCharInfos(CharTable& table, const CharTable& source);

void filterCharacters(CharTable& table, std::span<const uint8_t> codes);
void removeFilter(CharTable& table);
// Lets the filter take in signs of the same use and ligatures of enabled letters.
void addSubstitutions(CharTable& table, const std::vector<std::string>& strings);

// To be called after every change of what is enabled: characters that enabled ones link to are known as well, and a
// variant with a character that is not enabled is out of use.
void updateKnown(CharTable& table);
void updateVariants(CharTable& table, const std::vector<std::string>& strings);
// Notes which accents the table uses.
void noteAccent(CharTable& table, const CharInfo& record);

inline bool isEnabled(const CharTable& table, int code) {
    return table.isFiltered ? table.filtered[code] : table.baseEnabled[code];
}
