#include "LanguageFile.h"

#include "CharacterWriter.h"

namespace maker {

namespace {

constexpr int moreWordsId = 12;

}

std::string languageFile(const Language& language, const CharacterBook& characters, const std::string& lexicon,
                         const std::string& moreWords) {
    ByteWriter file;
    for (int item : {1, 125, 83, 0, int(language.script), language.number}) file.item(item);
    writeCharacters(file, characters);

    constexpr size_t mostSubstitutes = 40;
    const std::string substitutes = inCodePage(language.script, language.byFrequency).substr(0, mostSubstitutes);
    file.item('f');
    file.byte(int(substitutes.size()));
    file.text(substitutes);

    constexpr size_t constants = 23, constantLength = 16;
    file.item('q');
    for (size_t i = 0; i < constants; ++i)
        file.field(std::to_string(i < language.marks.size() ? codeOf(language.script, language.marks[i]) : 0),
                   constantLength);

    file.item('m');
    file.item(language.number);
    file.text(lexicon);
    file.item(moreWordsId);
    file.text(moreWords);
    // The plain word list holds one word that no page has.
    const std::string dummy = "~\n";
    file.field(std::to_string(dummy.size()), 9);
    file.field("1", 9);
    file.text(dummy);
    return file.bytes;
}

}
