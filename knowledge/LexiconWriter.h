// Writes word graphs as the block files that the engine's lexicon search walks through.
#pragma once

#include "CodePage.h"
#include "WordGraph.h"

#include <array>
#include <string>
#include <vector>

namespace maker {

namespace LexiconCategory {
inline constexpr uint32_t number = 0x2, word = 0x40, name = 0x8000;
}

// Which letter of the graph each character is. Characters of one letter count as the same in words.
class LexiconLetters {
public:
    // Letters for the given groups of characters, the most frequent group first. The groups after the first
    // `ownLetters` are spelt with a prefix, and the rarest not at all. The fewer letters, the larger a lexicon may be.
    LexiconLetters(Script, const std::vector<std::u32string>& groups, int ownLetters);

    // Empty when a character has no letter.
    std::string spell(std::u32string_view word) const;
    WordLetter letterOf(char32_t character) const; // of a group near the front

    static constexpr WordLetter none = 255;
    struct Spelling {
        WordLetter letter = none;
        bool hasPrefix = false;
    };
    const std::array<Spelling, 256>& byCode() const { return spellings; }
    WordLetter last() const { return lastLetter; }

private:
    Script script;
    WordLetter lastLetter;
    std::array<Spelling, 256> spellings;
};

std::string lexiconFile(const WordGraph&, const LexiconLetters&);

// Numbers with their signs, currencies and separators.
std::string numberLexicon(Script);

}
