// Makes the files of languages out of word lists, and the table of character sets: make_words english.lng.

#include "CharsetTable.h"
#include "LanguageFile.h"
#include "MakerProgram.h"
#include "WordLexicon.h"
#include "WordList.h"

#include <stdexcept>

namespace maker {

namespace {

std::string contentOf(const std::string& name, const std::string& fontList) {
    if (name == "charsettable.chr") return charsetTable();
    for (const Language& language : languages())
        if (name == language.name + ".lng") {
            const std::vector<FontEntry> fonts = fontsFor(readFontList(fontList), FontUse::Train);
            const CharacterBook characters =
                describeCharacters(language.script, alphabetOf(language), measureLetters(language.script, fonts));
            return languageFile(language, characters, wordLexicon(language, readWords(language)),
                                wordLexicon(language, wordsIn(language.abbreviations)));
        }
    throw std::runtime_error("nobody knows how to make " + name);
}

}

}

int main(int count, char** arguments) { return maker::runMaker(count, arguments, maker::contentOf); }
