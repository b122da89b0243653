#pragma once

#include "engine/IoCallbacks.h"

#include <cstdint>
#include <vector>

// "charsettable.chr" names the letters of languages that come without a file of their own.

struct CharsetLists {
    std::vector<uint8_t> letters, foreignLetters; // foreign: only in loan words
};

// 0; -1110 when the table is loaded already; -1100 when the file does not begin like one.
int Lang_ReadCharsetTable(const IoCallbacks& stream);
// Empty lists when the table has none for the language.
CharsetLists Lang_GetCharsetLists(int language);
void Lang_FreeCharsetTable();
