#pragma once

// Characters of the six 8-bit code pages that the knowledge files use.

#include <cstdint>

namespace hostara {

// The host's numbers of the code pages.
namespace CodePage {
enum { Western = 2, Greek = 5, Central = 6, Turkish = 7, Baltic = 8, Cyrillic = 9 };
}

// By the number that Windows gives it; the western one for all others.
int codePageOfWindows(int number);

// False when the code page has no such character. Fractions, ², ³ and № have a code in all of them.
bool toUnicode(int codePage, uint8_t code, char16_t& character);
bool fromUnicode(char16_t character, int codePage, uint8_t& code);

}
