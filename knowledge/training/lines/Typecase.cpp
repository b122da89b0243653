/*
 * Opens fonts with FreeType, sorts them into weighted lists for each kind of printer, draws random
 * types from these and puts their letters on a sheet, as dots or as smooth outlines. The
 * constructor measures each scalable face's capitals first, because all smooth sizes are derived
 * from them. Loading a letter overwrites the one glyph that its face holds, so measuring and
 * striking share that state. A Type only borrows its face, which lives as long as the Typecase's
 * library.
 */
#include "Typecase.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

namespace maker {

namespace {

// Old figures are found by glyph name, such as "seven.oldstyle" for 7. A font without such names
// falls through to its ordinary figure.
FT_UInt glyphOf(const Type& type, char32_t letter) {
    constexpr const char* digits[] = {"zero", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine"};
    if (type.hasOldFigures && letter >= '0' && letter <= '9')
        for (const char* ending : {".oldstyle", "oldstyle", ".osf", ".onum", ".taboldstyle"})
            if (const FT_UInt glyph =
                    FT_Get_Name_Index(type.face, (digits[letter - '0'] + std::string(ending)).c_str()))
                return glyph;
    return FT_Get_Char_Index(type.face, letter);
}

// In units of the font's design, or in its dots. Measured once for each face and kept with it.
float capitalHeightOf(FT_Face face) { return float(reinterpret_cast<intptr_t>(face->generic.data)); }

// The number itself is kept in the pointer's place, so there is nothing to free. Bitmap faces are
// not measured; dividing by their height must be avoided.
void measureCapitals(FT_Face face) {
    FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE);
    face->generic.data = reinterpret_cast<void*>(face->glyph->metrics.horiBearingY);
}

float pixelsPerUnit(const Type& type) { return type.capitalHeight / capitalHeightOf(type.face); }

// The leftmost dot is the highest bit: dot 10 is bit 0x20 of byte 1.
bool isDot(const FT_Bitmap& dots, int x, int y) { return dots.buffer[y * dots.pitch + x / 8] & 0x80 >> x % 8; }

// Leaves the letter's dots in the face's glyph, and gives the pixels from one row of dots to the next.
float loadDots(const Type& type, char32_t letter) {
    const FT_Face face = type.face;
    const FT_Int32 inDots = FT_LOAD_RENDER | FT_LOAD_TARGET_MONO;
    float step = type.em() / float(type.dotsPerEm);
    if (FT_IS_SCALABLE(face)) {
        if (face->size->metrics.y_ppem != type.dotsPerEm) FT_Set_Pixel_Sizes(face, 0, FT_UInt(type.dotsPerEm));
    } else {
        // Here dotsPerEm only picks one of the sizes that the face comes in: 17 among 5 sizes
        // gives number 2.
        FT_Select_Size(face, type.dotsPerEm % face->num_fixed_sizes);
        FT_Load_Char(face, 'H', inDots);
        const FT_Bitmap& dots = face->glyph->bitmap;
        int blankRows = 0;
        // Goes through the H row by row until the first dot, counting the blank rows above it.
        // With a top at 12 and 2 blank rows the capital is 10 dots high, so 30 pixels make a step
        // of 3.
        for (int x = 0; !isDot(dots, x, blankRows); x = (x + 1) % int(dots.width))
            blankRows += x + 1 == int(dots.width);
        step = type.capitalHeight / float(face->glyph->bitmap_top - blankRows);
    }
    // Comes after the H, which used the same glyph. Bitmaps embedded in a scalable font are
    // refused, so that its outline is rendered at the wanted size.
    FT_Load_Glyph(face, glyphOf(type, letter), inDots | (FT_IS_SCALABLE(face) ? FT_LOAD_NO_BITMAP : 0));
    return step;
}

void strikeDots(Sheet& sheet, const Type& type, char32_t letter, const Strike& at) {
    const float down = loadDots(type, letter), across = down * type.widening;
    const FT_GlyphSlot glyph = type.face->glyph;
    if (glyph->bitmap.pixel_mode != FT_PIXEL_MODE_MONO) return;
    // A second strike widens each dot by 0.8 of the distance between dots. Sizes above 1 let
    // neighbours overlap, smaller ones leave gaps.
    const float width = across * (type.dotSize + (type.isStruckTwice ? 0.8F : 0)), height = down * type.dotSize;
    for (int y = 0; y < int(glyph->bitmap.rows); ++y)
        for (int x = 0; x < int(glyph->bitmap.width); ++x) {
            if (!isDot(glyph->bitmap, x, y)) continue;
            const float left = at.x + float(glyph->bitmap_left + x) * across;
            const float top = at.baseline + float(y - glyph->bitmap_top) * down;
            sheet.fill(left, top, left + width, top + height, at.strength);
        }
}

void strikeOutline(Sheet& sheet, const Type& type, char32_t letter, const Strike& at) {
    const FT_GlyphSlot glyph = type.face->glyph;
    if (FT_Load_Glyph(type.face, glyphOf(type, letter), FT_LOAD_NO_SCALE) || !glyph->outline.n_points) return;
    // FreeType wants 64ths of a pixel, and matrices in 65536ths. With capitals of 1400 units at 28
    // pixels a unit is 0.02 pixels, and a stem of 100 units becomes 128, or 2 pixels.
    const float scale = pixelsPerUnit(type) * 64 * 65536;
    const FT_Matrix matrix{FT_Fixed(scale * type.widening), FT_Fixed(scale * type.lean), 0, FT_Fixed(scale)};
    FT_Outline_Transform(&glyph->outline, &matrix);
    const FT_Pos spread = FT_Pos(type.inkSpread * 64);
    if (spread) FT_Outline_Embolden(&glyph->outline, spread);
    // Emboldening grows the outline to the right and upwards, so half of it is taken back to keep
    // the letter centred. FreeType's heights go up and the sheet's rows go down, hence the negated
    // baseline.
    FT_Outline_Translate(&glyph->outline, FT_Pos(at.x * 64) - spread / 2, FT_Pos(-at.baseline * 64) - spread / 2);
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL)) return;
    const int left = glyph->bitmap_left, top = -glyph->bitmap_top;
    for (int y = std::max(top, 0); y < std::min(top + int(glyph->bitmap.rows), sheet.height); ++y) {
        // 0 at the baseline, 1 at the top of the capitals. The strength is unchanged at 0.4; a
        // fading of 0.5 gives 0.6 of it at the baseline and 1.6 at the top.
        const float height = (at.baseline - float(y)) / type.capitalHeight;
        const float strength = std::max(0.0F, at.strength * (1 + at.fading * (2 * height - 0.8F))) / 255;
        const uint8_t* covered = glyph->bitmap.buffer + (y - top) * glyph->bitmap.pitch;
        // Where letters overlap the darker ink stays; it does not add up.
        for (int x = std::max(left, 0); x < std::min(left + int(glyph->bitmap.width), sheet.width); ++x)
            sheet.row(y)[x] = std::max(sheet.row(y)[x], strength * float(covered[x - left]));
    }
}

}

bool Type::has(char32_t letter) const { return FT_Get_Char_Index(face, letter) != 0; }

bool Type::hasFixedPitch() const { return advance('i') == advance('m'); }

float Type::em() const {
    // A bitmap face has no measured capitals, so its em is estimated from the wanted height.
    return FT_IS_SCALABLE(face) ? pixelsPerUnit(*this) * face->units_per_EM : 1.45F * capitalHeight;
}

float Type::kerning(char32_t left, char32_t right) const {
    FT_Vector shift{};
    // Dotted types get no kerning, and neither do fonts where FreeType reports an error.
    if (dotsPerEm || FT_Get_Kerning(face, glyphOf(*this, left), glyphOf(*this, right), FT_KERNING_UNSCALED, &shift))
        return 0;
    return float(shift.x) * pixelsPerUnit(*this) * widening;
}

float Type::advance(char32_t letter) const {
    if (dotsPerEm) {
        // Must run before the advance is read, as it loads the letter. The advance is in 64ths of
        // a dot.
        const float step = loadDots(*this, letter);
        return step * widening * float(face->glyph->advance.x) / 64;
    }
    FT_Fixed units = 0;
    FT_Get_Advance(face, glyphOf(*this, letter), FT_LOAD_NO_SCALE, &units);
    return float(units) * pixelsPerUnit(*this) * widening;
}

void strike(Sheet& sheet, const Type& type, char32_t letter, const Strike& at) {
    (type.dotsPerEm ? strikeDots : strikeOutline)(sheet, type, letter, at);
}

Typecase::Typecase(const std::vector<FontEntry>& fonts) {
    constexpr int commonFamilies = 8; // the list begins with them, behind three lines of remarks
    FT_Library freeType = nullptr;
    if (FT_Init_FreeType(&freeType)) throw std::runtime_error("FreeType does not start");
    // Closing the library also closes its faces, even when the constructor throws further down.
    library.reset(freeType, FT_Done_FreeType);
    for (const FontEntry& font : fonts) {
        FT_Face face = nullptr;
        if (FT_New_Face(freeType, font.path.c_str(), 0, &face)) throw std::runtime_error(font.path + " is damaged");
        if (!face->charmap && face->num_charmaps) FT_Set_Charmap(face, face->charmaps[0]);
        const double kin = double(std::ranges::count(fonts, font.family, &FontEntry::family));
        // Larger families come more often, but not in proportion: each of four upright fonts in a
        // common family weighs 4.5 / 2 = 2.25, a slanted one half of that.
        const double weight = (font.family <= commonFamilies ? 4.5 : 1) * (font.slanted ? 0.5 : 1) / std::sqrt(kin);
        const auto addTo = [&](std::vector<Choice>& list, double share) {
            list.push_back({face, (list.empty() ? 0 : list.back().weightSoFar) + weight * share});
        };
        if (!FT_IS_SCALABLE(face)) {
            addTo(dotted, 1);
            continue;
        }
        measureCapitals(face);
        // Needs the capitals measured: with a height of 0 both advances would be infinite, and so
        // equal.
        const bool isFixed = Type{face, 1, 1}.hasFixedPitch();
        // A face may stand in several lists, or twice in one, which adds up its shares.
        addTo(smooth, isFixed ? 0.6 : 1);
        if (isFixed && !font.slanted) addTo(fixed, font.strokes == Strokes::Sans ? 1 : 0.3);
        if (isFixed && !font.slanted) addTo(typewriters, font.strokes == Strokes::Slab ? 1 : 0.15);
        if (font.path.find("Typewriter") != font.path.npos && !font.slanted) addTo(typewriters, 1.5);
        if (!isFixed && !font.slanted && font.strokes != Strokes::Sans) addTo(serifs, 1);
        if (!isFixed && !font.slanted && font.strokes == Strokes::Sans) addTo(fixed, 0.15);
    }
}

Type Typecase::anyType(Printer printer, float capitalHeight, Dice& dice) const {
    const auto anyOf = [&](const std::vector<Choice>& list) {
        // The first face whose running total reaches the draw: with weights 2 and 3 the totals are
        // 2 and 5, and 2.5 gives the second.
        return std::ranges::lower_bound(list, dice.between(0, list.back().weightSoFar), {}, &Choice::weightSoFar)->face;
    };
    Type type{nullptr, capitalHeight, dice.factor(1.12), 0, 0};
    if (dice.percent(50)) type.inkSpread = capitalHeight * dice.from(-0.015, 0.04);
    switch (printer) {
    case Printer::Press:
        type.face = anyOf(smooth);
        if (dice.percent(8)) type.widening = dice.from(0.6, 1.3);
        if (dice.percent(10)) type.lean = dice.percent(30) ? dice.from(0.1, 0.25) : dice.around(0.03);
        type.hasOldFigures = dice.percent(20);
        break;
    case Printer::Typewriter:
        type.face = anyOf(dice.percent(88) ? typewriters : serifs);
        // Replaces the widening and spread drawn above.
        type.widening = dice.from(0.78, 1.08);
        type.inkSpread = capitalHeight * dice.from(-0.01, 0.06);
        break;
    case Printer::Till:
        // The second chance applies to the remaining 52 percent, so about 44 percent are fixed and
        // 8 smooth.
        type.face = anyOf(dice.percent(48) ? dotted : dice.percent(85) ? fixed : smooth);
        type.widening = dice.percent(12)  ? dice.from(0.45, 0.65)
                        : dice.percent(8) ? dice.from(1.2, 1.9)
                                          : dice.from(0.65, 1.1);
        // Only scalable faces may get 0, since bitmap faces have no outline to draw.
        type.dotsPerEm = FT_IS_SCALABLE(type.face) && dice.percent(25) ? 0 : 12 + dice.below(18);
        type.dotSize = dice.percent(12) ? dice.from(0.65, 0.9) : dice.from(1, 1.3);
        type.isStruckTwice = dice.percent(22);
        break;
    }
    return type;
}

}
