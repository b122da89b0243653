/*
 * Finds the standard font nearest to a font of the page text by the first letter of its name, its
 * pitch and its style, and gives character widths for it.
 */
#include "output/StandardFonts.h"

#include "output/StandardFontWidths.h"

#include <algorithm>

namespace {

constexpr int firstCode = 0x20, courierWidth = 600;

FontFamily familyOf(const FontTableEntry& font) {
    const char face = font.name.empty() ? '\0' : font.name.front();
    if (face == 'T') return FontFamily::Times;
    if (face == 'H') return FontFamily::Helvetica;
    // Other names go by pitch: variable becomes Times, the rest Courier.
    return face == 'C' || font.pitch != variablePitch ? FontFamily::Courier : FontFamily::Times;
}

}

size_t standardFontFor(const FontTableEntry& font) {
    const StandardFont wanted{.family = familyOf(font), .isBold = font.isBold(), .isItalic = font.isItalic()};
    // The list has every mix of family, bold and italic, so the search cannot fail.
    return size_t(std::ranges::find(standardFonts, wanted, &NamedFont::font) - standardFonts.begin());
}

int widthOf(const StandardFont& font, uint8_t code) {
    if (font.family == FontFamily::Courier) return courierWidth;
    // Times bold italic: 2 + 1 + 2 = row 5.
    const size_t row = font.family == FontFamily::Helvetica ? size_t(font.isBold)
                                                            : 2 + size_t(font.isBold) + 2 * size_t(font.isItalic);
    return code < firstCode ? standardWidths[row].front() : standardWidths[row][code - firstCode];
}
