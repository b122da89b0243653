#pragma once

// Pages set in a font, of which the text is known.

#include "host/HostPage.h"

#include <string>
#include <vector>

struct LetterOnPage {
    char16_t code;
    hostara::PixelRect ink;
};

struct PrintedPage {
    hostara::BitImage image;
    std::string text;                  // UTF-8, in the lines as printed
    std::vector<LetterOnPage> letters; // of `printPage`
};

struct TypeSetting {
    std::string font; // a font file
    double points = 11;
    int dpi = 300;
    double widthInches = 6;         // of the lines; the page has half an inch of margin all round
    double leading = 1.25;          // from baseline to baseline, in sizes of the type
    double letterSpace = 0;         // points between letters, beside their own space; below 0 they touch
    bool hasOldStyleDigits = false; // where the font has them beside others
    double unevenness = 0;          // points that letters stand too high or low at most, as on a typewriter
    int letterGrid = 0;             // letters start at multiples of so many pixels, as screens set them; 0: anywhere
};

// Sets the text (UTF-8) in lines; its own line ends start a new one. Throws std::runtime_error when the font can't be
// read.
PrintedPage printPage(const std::string& text, const TypeSetting&);

// A word in a font and size of its own.
struct WordToPrint {
    std::string text; // UTF-8
    std::string font;
    double points;
    bool startsParagraph = false;
    std::string mark{};       // stands behind it, raised, as that of a footnote
    bool standsClose = false; // to the word before it, without a blank
    hostara::PixelRect box{}; // filled in: the part of its line that it takes
};

// Sets the words in lines; `font` and `points` of the setting don't count.
PrintedPage printWords(std::vector<WordToPrint>& words, const TypeSetting&);
