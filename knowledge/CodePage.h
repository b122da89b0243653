// The six code pages that the engine reads, as the shape files number them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace maker {

// From here to the blank stand signs that the engine has beside every code page.
inline constexpr int firstSign = 0x10;
inline constexpr int firstFraction = 0x17; // where the code page has none

enum class Script { Western = 1252, Central = 1250, Turkish = 1254, Baltic = 1257, Greek = 1253, Cyrillic = 1251 };

// 0: the code page has no character there.
char32_t unicodeOf(Script, uint8_t code);
uint8_t codeOf(Script, char32_t letter);
// The letter in the other case, or 0. The Turkish i has a capital with a dot, and their I a small letter without.
char32_t otherCaseOf(char32_t letter);
char32_t otherCaseOf(Script, char32_t letter);
bool isCapital(char32_t letter);
bool isSmall(char32_t letter);

std::u32string fromUtf8(std::string_view text);
// Leaves out what the code page lacks.
std::string inCodePage(Script, std::u32string_view text);

}
