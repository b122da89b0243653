#pragma once

// A font of the page text.

#include <string>

inline constexpr int unset = -2, noFont = 65534, variablePitch = -4;

namespace FontStyle {
enum { Regular = 1, Bold, Italic, BoldItalic };
}

// width, capHeight, descenderHeight and xHeight are thousandths of a millimetre, lineHeight is tenths, pitch is
// characters an inch, widthRatio is percent.
struct FontTableEntry {
    std::string name;
    int width = -3 /*unusable*/, lineHeight = unset, capHeight = unset, descenderHeight = unset, xHeight = unset,
        pitch = unset, style = unset, fontClass = unset, pointSize, widthRatio;
    bool isUsed, isDefined;

    bool isBold() const { return style == FontStyle::Bold || style == FontStyle::BoldItalic; }
    bool isItalic() const { return style == FontStyle::Italic || style == FontStyle::BoldItalic; }
};
