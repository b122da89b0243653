/*
 * Builds the table from the shape sets: for each language of a set, a heading with its number,
 * then the codes of the letters of its script in hexadecimal. Each block closes the quote that the
 * text before it opened and leaves a new one open.
 */
#include "CharsetTable.h"

#include "ShapeSets.h"

#include <cstdio>

namespace maker {

std::string charsetTable() {
    std::string text = "type=Sets\ntable= \"";
    for (const ShapeSet& set : shapeSets())
        for (int language : set.languages) {
            text += set.name + " " + std::to_string(language) + "\"\n0,\n" + std::to_string(language) + ",\n0,\n";
            for (int code = 33; code < 256; ++code) {
                const char32_t letter = unicodeOf(set.script, uint8_t(code));
                // These two are not letters, so neither case test would let them through.
                const bool opensSentence = letter == U'¡' || letter == U'¿';
                if (!isCapital(letter) && !isSmall(letter) && !opensSentence) continue;
                char line[8];
                std::snprintf(line, sizeof line, "%02X,\n", code);
                text += line;
            }
            text += "\" \"\n\"";
        }
    return text;
}

}
