#include "Languages.h"

namespace maker {

namespace {

std::u32string withCapitals(std::u32string_view smallLetters) {
    std::u32string both;
    for (char32_t letter : smallLetters) {
        both += letter;
        if (const char32_t capital = otherCaseOf(letter)) both += capital;
    }
    return both;
}

}

const std::vector<ShapeSet>& shapeSets() {
    static const std::vector<ShapeSet> all{
        {"latin1", Script::Western, {1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 37, 50, 52, 53, 54,
                                     57, 59, 60, 61, 62, 64, 65, 67, 72, 73, 78, 79, 81, 82, 83}},
        {"latin2", Script::Central, {32, 33, 34, 40, 51, 56, 70, 76, 77}},
        {"turkish", Script::Turkish, {35, 66}},
        {"baltic", Script::Baltic, {49, 63, 68, 69}},
        {"greek", Script::Greek, {36}},
        {"cyrillic", Script::Cyrillic, {13, 38, 39, 55, 71, 74}},
    };
    return all;
}

Alphabet alphabetOf(Script script) {
    Alphabet alphabet;
    for (int code = 128; code < 256; ++code)
        if (const char32_t letter = unicodeOf(script, uint8_t(code)); isCapital(letter) || isSmall(letter))
            alphabet.letters += letter;
    alphabet.isTurkish = script == Script::Turkish;
    alphabet.latinIsForeign = script == Script::Greek || script == Script::Cyrillic;
    return alphabet;
}

const std::vector<Language>& languages() {
    static const std::vector<Language> all{
        {"english",
         1,
         Script::Western,
         U"",
         U"é",
         U"etaoinshrdlcumwfgypbvkjxqz",
         U",.‘’“”",
         U" a i ad ah am an as at be by do go ha he hi if in is it me my no of oh ok on or ox so to up us we ye ",
         {"/usr/share/dict/american-english", "/usr/share/dict/british-english"}},
        {"german",
         2,
         Script::Western,
         U"äöüß",
         U"é",
         U"enisratdhulcgmobwfkzvpüäßjöyqx",
         U".,‚‘„“",
         U" ab ah am an bi da du eh ei er es he im in ja je na nu ob oh ok öd öl so tu um uns wo zu ",
         {"/usr/share/dict/ngerman"}},
    };
    return all;
}

Alphabet alphabetOf(const Language& language) {
    Alphabet alphabet{withCapitals(language.letters), withCapitals(language.foreignLetters)};
    alphabet.isTurkish = language.script == Script::Turkish;
    alphabet.latinIsForeign = language.script == Script::Greek || language.script == Script::Cyrillic;
    return alphabet;
}

}
