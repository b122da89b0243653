/*
 * Holds the fixed list of shape sets, each with its script and language numbers, and derives a
 * script's alphabet from its code page.
 */
#include "ShapeSets.h"

namespace maker {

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
    // Only the upper half of the code page is searched, so plain Latin letters are not listed;
    // signs found there fail the letter test.
    for (int code = 128; code < 256; ++code)
        if (const char32_t letter = unicodeOf(script, uint8_t(code)); isCapital(letter) || isSmall(letter))
            alphabet.letters += letter;
    alphabet.latinIsForeign = script == Script::Greek || script == Script::Cyrillic;
    return alphabet;
}

}
