#pragma once

// The fonts that every reader of PDF and PostScript has. Fonts of the page text are shown in the nearest of them.

#include "pagetext/FontTableEntry.h"

#include <array>
#include <cstdint>
#include <string_view>

enum class FontFamily { Courier, Helvetica, Times };

struct StandardFont {
    FontFamily family;
    bool isBold, isItalic;

    bool operator==(const StandardFont&) const = default;
};

struct NamedFont {
    std::string_view name;
    StandardFont font;
};
inline constexpr std::array<NamedFont, 12> standardFonts{
    {{"Courier", {FontFamily::Courier, false, false}},
     {"Courier-Bold", {FontFamily::Courier, true, false}},
     {"Courier-Oblique", {FontFamily::Courier, false, true}},
     {"Courier-BoldOblique", {FontFamily::Courier, true, true}},
     {"Helvetica", {FontFamily::Helvetica, false, false}},
     {"Helvetica-Bold", {FontFamily::Helvetica, true, false}},
     {"Helvetica-Oblique", {FontFamily::Helvetica, false, true}},
     {"Helvetica-BoldOblique", {FontFamily::Helvetica, true, true}},
     {"Times-Roman", {FontFamily::Times, false, false}},
     {"Times-Bold", {FontFamily::Times, true, false}},
     {"Times-Italic", {FontFamily::Times, false, true}},
     {"Times-BoldItalic", {FontFamily::Times, true, true}}}};

size_t standardFontFor(const FontTableEntry&); // its place in the list

// In thousandths of the size, for codes from 0x20 on in the Western code page; none is 0.
int widthOf(const StandardFont&, uint8_t code);
