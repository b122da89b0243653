// What the engine must know of every character of a code page, beside its picture.
#pragma once

#include "CodePage.h"
#include "FontList.h"
#include "text/CharTable.h"

#include <map>
#include <string>
#include <vector>

namespace maker {

inline constexpr int firstLigature = 256;

// Letters that are learnt as one picture; code 256 is the first. Some are cast as one, from `firstTouchingPair` on they
// run into each other in heavy print.
const std::vector<std::u32string>& ligatures();
inline constexpr int firstTouchingPair = 261;

// Greek capitals with a mark beside them, which is read by itself.
bool hasAccentInFront(char32_t letter);

// What a character looks like in most fonts.
struct LetterLook {
    uint32_t shapeClass;
    int pieces;
    double width;        // of the ink, in x heights
    double height;       // likewise
    bool overhangsRight; // its ink ends right of its own space
};
// By code; characters that no font has are missing.
std::map<int, LetterLook> measureLetters(Script, const std::vector<FontEntry>&);

// The letters that a language (or, for a shape file, the script) reads.
struct Alphabet {
    std::u32string letters;        // both cases, without A to Z
    std::u32string foreignLetters; // in loan words only
    bool latinIsForeign = false;   // A to Z
};

struct CharacterBook {
    std::vector<std::string> variantStrings; // up to 4 characters
    std::vector<ConfusionEntry> accentGroups;
    std::vector<CharInfo> records;
};
CharacterBook describeCharacters(Script, const Alphabet&, const std::map<int, LetterLook>&);

}
