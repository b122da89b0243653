// Printed letters in the forms that the engine compares them by.
#pragma once

#include "CodePage.h"
#include "LetterPress.h"
#include "classify/templates/ShapePattern.h"

#include <vector>

namespace maker {

// Which letters a template table holds, and so which prints it is made from.
enum class PrintKind {
    Normal, // chunks of at least `normalRows` rows
    Small,  // lower ones: small print, and the points, dashes and quotes of normal print
    Coarse  // bad scans of any size
};
inline constexpr int normalRows = 12;

struct Sample {
    uint16_t code;  // of the character, 256 and on for ligatures
    uint16_t font;  // its place in the list
    uint8_t aspect; // 128 x width / height, at most 255
    uint8_t pieces;
    ShapePattern pattern;
};

// The code of pictures that are no character: letters that touch each other.
inline constexpr uint16_t noCharacter = 2;

struct LetterToPrint {
    uint16_t code;
    std::u32string text;
    int prints;           // in each font
    bool touches = false; // its letters run into each other
};

Impression impressionOf(PrintKind, RandomNumbers&);
// None when the font lacks a letter, or when the table holds no letters of the height that it has.
std::optional<PrintedLetter> printLetter(LetterPress&, const LetterToPrint&, PrintKind, RandomNumbers&);
Sample sampleOf(const PrintedLetter&, uint16_t code, uint16_t font);
// The same samples in the same order on every run. Fonts that lack a letter are passed over.
std::vector<Sample> printSamples(const std::vector<FontEntry>&, const std::vector<LetterToPrint>&, PrintKind,
                                 uint64_t seed);

}
