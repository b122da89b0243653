// What the lines say that the line network learns from.
#pragma once

#include "Dice.h"
#include "classify/strips/LineClasses.h"

#include <string>
#include <vector>

namespace maker {

// Signs in a text that are not printed, but tell how the rest of their word is.
inline constexpr char32_t raisesLetters = U'↑', lowersLetters = U'↓', spacesLetters = U'↔', endsManner = U'↕';
inline constexpr char32_t tucksLetterUp = U'⇡', tucksLetterDown = U'⇣'; // as in the logos of typesetting programs
inline bool isMannerSign(char32_t sign) {
    return std::u32string_view(U"↑↓↔↕⇡⇣").find(sign) != std::u32string_view::npos;
}

class LineTexts {
public:
    // Files of running text, and with one word on each line.
    LineTexts(LineScript, const std::string& textFile, const std::string& wordFile);

    const LineScript script;

    // Running text, or a line of a bill or a form: figures, codes, names and capitals. So many per cent are of these.
    std::u32string anyLine(Dice&, int percentOfForms) const;

private:
    std::u32string text;
    std::vector<std::u32string> words, names;
    std::vector<std::vector<size_t>> placesOfLetters; // in the text, of each small one that English lacks

    std::u32string runningText(Dice&, size_t length) const;
    std::u32string wordOfText(Dice&) const;
    std::u32string wordWithAnyLetter(Dice&) const; // the rarest as often as the commonest, and as capitals, too
    std::u32string entry(Dice&) const;
    std::u32string filledIn(std::u32string_view pattern, Dice&) const;
};

}
