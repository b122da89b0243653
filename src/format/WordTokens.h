#pragma once

// What words and characters of a line say about its format: list marks, numbers, labels, hyphens.

#include "pagetext/PageTextModel.h"

#include <span>
#include <string_view>

using Characters = std::span<const PageChar>;

namespace Token {
enum { None, Stars = 3, Pluses = 4, Bullet = 5, Enumerator = 6, Number = 8, Label = 9 };
}
Characters firstWord(const PageLine&);
int Fa_TokenClass(Characters);
bool IsSpecialToken(Characters); // also "none", "n/a" and dashes; no initials
bool Fa_IsRomanNumeral(Characters);
int Fa_BulletKind(Characters); // by its first character: 1 a dash, 2 another mark, 0 none
bool Fa_LineStartsWithMarker(const PageLine&);
bool startsWithInitial(const PageLine&); // as in "R. Cope", where it is hardly a label
bool Fa_CharsEqualText(Characters, std::string_view);

bool Fa_AfterSingleMark(const WhiteMarkup&); // the word before the gap is one sign that stands alone
bool Fa_LineEndsHyphenated(const PageLine&);
bool endsInsideWord(const PageLine&); // of which the next line has the rest

int Fa_CountRejectChars(const PageLine&, int first, int last); // unread ones
int Fa_CountCharsWithFlag(const PageLine&, uint32_t flag);
int Fa_CountWordStartsWithFlag(const PageLine&); // small letters

uint8_t decimalSeparator();
