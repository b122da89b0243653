// Makes the files of languages out of word lists, and the table of character sets: make_words english.lng. Runs where
// the shape files lie.

#include "CharsetTable.h"
#include "LanguageFile.h"
#include "LetterLooks.h"
#include "MakerProgram.h"
#include "ShapeSets.h"
#include "WordLexicon.h"
#include "WordList.h"

#include <algorithm>
#include <stdexcept>

namespace maker {

namespace {

CharacterBook charactersOf(const Language& language) {
    const std::string shapes = std::ranges::find(shapeSets(), language.script, &ShapeSet::script)->name;
    CharacterBook characters =
        describeCharacters(language.script, alphabetOf(language), looksInShapeFile(shapes + ".shp"));
    // The language beside it has other letters under these codes, and tells what they are.
    if (language.name == "asciieng")
        std::erase_if(characters.records,
                      [](const CharInfo& one) { return one.code >= 0x80 && one.code < firstLigature; });
    return characters;
}

std::string contentOf(const std::string& name, const std::string&) {
    if (name == "charsettable.chr") return charsetTable();
    for (const Language& language : languages())
        if (name == language.name + ".lng")
            return languageFile(language, charactersOf(language), wordLexicon(language, readWords(language)),
                                wordLexicon(language, wordsIn(language.abbreviations)));
    throw std::runtime_error("nobody knows how to make " + name);
}

}

}

int main(int count, char** arguments) { return maker::runMaker(count, arguments, maker::contentOf); }
