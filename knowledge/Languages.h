// The languages that word files are made for.
#pragma once

#include "AffixDictionary.h"
#include "CharacterBook.h"

#include <string>
#include <vector>

namespace maker {

struct WordSource {
    std::string path; // a word on each line, a dictionary of stems and affixes (.dic), or the headwords of a Finnish
                      // dictionary (.index)
    std::string encoding = "UTF-8";
    AffixUse affixes = AffixUse::All;
};

struct Language {
    std::string name;
    int number;
    Script script;
    std::u32string letters;     // small ones beside a to z
    std::u32string byFrequency; // the most frequent small letters, for doubtful places in words
    // The usual marks: between thousands, before decimals, opening and closing single and double quotes.
    std::u32string marks;
    // Of one or two letters, with blanks around each; one letter as a capital when it is never written small. Beside
    // other alphabets also abbreviations that would pass for Latin ones.
    std::u32string shortWords;
    // And other words that dictionaries leave out, with blanks between them. A stop ends those that always keep theirs.
    std::u32string abbreviations;
    std::vector<WordSource> wordLists;
    std::u32string shortenedWords = U""; // that an apostrophe joins to the next word, with blanks between them
};
const std::vector<Language>& languages();
std::vector<std::u32string> wordsIn(std::u32string_view text);
Alphabet alphabetOf(const Language&);

}
