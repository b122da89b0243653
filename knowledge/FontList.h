// The list of fonts that letters are learnt from.
#pragma once

#include <string>
#include <vector>

namespace maker {

enum class FontUse { Train, TrainGreek, HeldOut };
enum class Strokes { Serif, Sans, Slab };

struct FontEntry {
    FontUse use;
    Strokes strokes;
    bool slanted;
    std::string path;
    int family = 0; // fonts of one package draw the same letters
};

// Throws std::runtime_error with a message for the user when the list or a font that it names cannot be read.
std::vector<FontEntry> readFontList(const std::string& path);
std::vector<FontEntry> fontsFor(const std::vector<FontEntry>& fonts, FontUse use);

}
