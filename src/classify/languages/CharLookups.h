#pragma once

// More of what the active character table says, beside the single lookups of ActiveChars.h.

#include "text/ActiveChars.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

// The handler of a character or, by its name ("fi"), of a ligature.
ShapeHandler Lang_CharHandlerIndex(const char* name);

// A base letter with its accented forms; null when the letter is not enabled or has none.
const ConfusionEntry* Lang_FindConfusionEntry(int baseLetter);
bool Lang_GetLookAlikeSwitch(); // some accented letter is enabled
bool Lang_GetTableSwitch();     // the language has accented letters of its own
bool Lang_GroupPositionInUse(int position);

// A language's letters to try in place of unread ones, most frequent first.
std::span<const uint8_t> Lang_GetSubstitutes();
// Two characters that together look like a third: {first, second, code}.
std::span<const std::array<uint8_t, 3>> Lang_GetSplitPairs();

// Other readings of a code, one at a call, for the variants whose flags share a bit with the mask (see Variant).
// Variant::Strokes gives the enabled single strokes (I, l, 1 ...), whatever the code. The text has up to 4 characters,
// pieces is the number of ink pieces that they usually have. False at the end.
struct VariantCursor {
    size_t next = 0;
};
bool Lang_NextCharVariant(int code, uint32_t mask, std::string& text, int& pieces, VariantCursor& cursor);
// The character that stands for the code in lexicons, or 0.
int Lang_CharFirstVariantChar(int code);

// The heights of a reading's characters taken together: 32 rests on the baseline, 64 descends, 128 neither.
int Wd_HeightClassOfString(const char* name);
// Likewise their tops: 4 at the x line, 1 at the cap line, 8 neither.
int Wd_ShapeClassOfString(const char* name);
