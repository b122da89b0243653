/*
 * Makes one line of artificial print together with the labels that say what stands where. A text
 * is given a chance setting and turned into a row of sorts with places and widths; these are
 * struck on a sheet, which is then worn, scanned, repaired and cut into a strip. The sorts carry
 * both what is printed and what it means, so the print can be altered while the labels, made from
 * the same sorts at the end, stay true. All chance comes from one Dice, so the order of the calls
 * decides which line comes out.
 */
#include "LinePress.h"

#include "CodePage.h"
#include "Repairs.h"
#include "classify/strips/LineNetworkPlan.h"

#include <algorithm>

namespace maker {

namespace {

// One piece of type in a line: a letter, a ligature or a blank.
struct Sort {
    // Each sort has a copy of its type, so that it can be shrunk, widened or inked without
    // touching its neighbours.
    Type type;
    char32_t glyph;
    // What the label tells, which need not be the glyph: a ligature says two or three letters, and
    // an l typed for a one says 1.
    std::u32string says;
    float left, width, raised;
};

// How a line is set. Lengths in pixels.
struct Setting {
    LineScript script;
    Type type, other; // for single words
    bool isFixed, hasLigatures, hasSmallCapitals;
    float letterGap, wordGap;
    // A bit for each letter, by its code, that comes from the other type: a face that nobody has made.
    uint64_t borrowed = 0;
    bool lacksOne = false, lacksZero = false; // l and O are typed for them
    bool hasEllipsis = false;                 // one sign for three stops
    float tucking = 0;                        // how far low letters move under the arm of a T, where the font is silent
    float widthStep = 0;                      // letters that were spaced for a screen are whole pixels of it wide
};

// Few faces have Greek letters.
Type typeFor(std::u32string_view text, const Typecase& typecase, Printer printer, float size, Dice& dice) {
    // A type is taken when it lacks at most a fifth of the text, as 4 signs of 20. The 21st is
    // taken whatever it lacks; setLine then leaves out what cannot be printed.
    for (int tries = 20;; --tries) {
        const Type type = typecase.anyType(printer, size, dice);
        const ptrdiff_t lacking = std::ranges::count_if(text, [&](char32_t letter) { return !type.has(letter); });
        if (5 * lacking <= std::ssize(text) || tries == 0) return type;
    }
}

Setting anySetting(LineScript script, std::u32string_view text, const Typecase& typecase, Printer printer, float size,
                   Dice& dice) {
    const auto anyType = [&] { return typeFor(text, typecase, printer, size, dice); };
    const Type type = anyType();
    const bool isPress = printer == Printer::Press, isFixed = type.hasFixedPitch();
    // Values in braces are worked out from left to right, so moving a field also changes which
    // throw it gets.
    Setting setting{script,
                    type,
                    dice.percent(isPress ? 22 : 35) ? anyType() : type,
                    isFixed,
                    isPress && dice.percent(isFixed ? 8 : 60),
                    isPress && !isFixed && dice.percent(2)};
    // A bit is set in both random numbers one time in four, so about 16 of the 64 bits choose the
    // other type.
    if (!isPress || dice.percent(35)) setting.borrowed = dice.next() & dice.next();
    setting.lacksOne = printer == Printer::Typewriter && dice.percent(40);
    setting.lacksZero = printer == Printer::Typewriter && dice.percent(15);
    setting.hasEllipsis = isPress && dice.percent(40);
    const float em = type.em() * type.widening;
    if (isPress && !isFixed && dice.percent(60)) setting.tucking = em * dice.from(0.04, 0.15);
    if (isPress && !isFixed && dice.percent(8)) setting.widthStep = em * dice.from(0.07, 0.16);
    // The later lines overrule this gap for tight press type, typewriters and type made of dots,
    // so their order counts.
    if (dice.percent(60)) setting.letterGap = em * (dice.percent(5) ? dice.from(0.05, 0.2) : dice.from(-0.045, 0.05));
    if (isPress && !isFixed && dice.percent(3)) setting.letterGap = em * dice.from(-0.09, -0.04);
    if (printer == Printer::Typewriter) setting.letterGap = em * dice.from(-0.07, 0.05);
    if (type.dotsPerEm) setting.letterGap = em * dice.upTo(0.15) + (type.isStruckTwice ? 0.02F * em : 0);
    // At an em of 20, with 0.1 thrown and a letter gap of 2, a blank is 20 * 0.3 + 1.5 * 2 = 9
    // wide. A negative letter gap does not narrow it here. Fixed pitch keeps the blank of the
    // font.
    setting.wordGap =
        isFixed ? type.advance(' ') : em * (0.2F + dice.upTo(0.5)) + 1.5F * std::max(0.0F, setting.letterGap);
    return setting;
}

// Takes the next sort from the start of `rest`, which must not be empty. Place, width and rise are
// left for setLine, which also moves on by the length of `says`.
Sort sortFor(std::u32string_view rest, const Type& type, const Setting& setting) {
    constexpr std::pair<std::u32string_view, char32_t> ligatures[] = {
        {U"ffi", U'ﬃ'}, {U"ffl", U'ﬄ'}, {U"ff", U'ﬀ'}, {U"fi", U'ﬁ'}, {U"fl", U'ﬂ'}};
    // Longer ligatures stand first in the table, or "ffi" would be taken as "ff" and a lone i.
    for (const auto& [letters, sign] : ligatures)
        if (setting.hasLigatures && !setting.hasSmallCapitals && rest.starts_with(letters) && type.has(sign))
            return {type, sign, std::u32string(letters)};
    if (setting.hasEllipsis && rest.starts_with(U"...") && type.has(U'…')) return {type, U'…', U"..."};
    Sort sort{type, rest[0], std::u32string(1, rest[0])};
    // A sign that the font lacks is printed as the sign that stands for its class. The label stays
    // the same, as `says` is not changed.
    if (const int lineClass = lineClassOf(setting.script, sort.glyph); lineClass >= 0 && !type.has(sort.glyph))
        sort.glyph = classesOf(setting.script)[size_t(lineClass)];
    if (setting.lacksOne && sort.glyph == '1') sort.glyph = 'l';
    if (setting.lacksZero && sort.glyph == '0') sort.glyph = 'O';
    // Codes that are 64 apart share a bit: 'a' is 97 and goes by bit 33, as '!' does.
    if (setting.borrowed >> sort.glyph % 64 & 1 && sort.glyph != ' ' && setting.other.has(sort.glyph)) {
        sort.type = setting.other;
        // In fixed pitch a borrowed letter must fill the same width. If it is 10 wide where 12 are
        // due, it is widened by 1.2.
        if (setting.isFixed)
            sort.type.widening *= type.advance(sort.glyph) / std::max(sort.type.advance(sort.glyph), 1.0F);
    }
    if (setting.hasSmallCapitals && sort.glyph >= 'a' && sort.glyph <= 'z') {
        // Here the label changes too, since a small capital is to be read as a capital.
        sort.says = sort.glyph = otherCaseOf(sort.glyph);
        sort.type.capitalHeight *= 0.75F;
        sort.type.widening *= 1.08F;
    }
    return sort;
}

float kerning(const Type& type, char32_t left, char32_t right, const Setting& setting) {
    constexpr std::pair<std::u32string_view, std::u32string_view> pairs[] = {
        {U"rvwyfFPTVWY", U".,"}, {U"TVWY", U"aceorsuyA-"}, {U"LA", U"’”'\"TVWY"}, {U".,", U"’”"},
        {U"‘“", U"AJ"},          {U"’'", U"sdeaoAr"},      {U"nhmaeo", U"’'"}};
    // What the font itself says goes first; the table only serves pairs on which it is silent.
    if (const float ofFont = type.kerning(left, right)) return ofFont;
    const auto isIt = [&](const auto& pair) {
        return pair.first.find(left) != pair.first.npos && pair.second.find(right) != pair.second.npos;
    };
    return std::ranges::any_of(pairs, isIt) ? -setting.tucking : 0;
}

// Some fonts narrow a blank beside letters and marks that have much white of their own.
float tuckingOfBlank(char32_t before, std::u32string_view behind, const Setting& setting) {
    const bool followsMark = before == '.' || before == ',';
    const bool leadsOn = !behind.empty() && std::u32string_view(U"ATVWY“‘\"").find(behind[0]) != behind.npos;
    // Each side gives half of the tucking. Between a stop and a T, with a tucking of 4 and a word
    // gap of 6, it would be 4 but is held to 2.7, so that a blank is left to see.
    return std::min(0.5F * setting.tucking * float(followsMark + leadsOn), 0.45F * setting.wordGap);
}

// Footnotes, powers, "21st", the 2 of water, and words that are stressed by white between their letters
struct Manner {
    // The defaults change nothing, so an empty Manner is plain setting.
    float size = 1, rise = 0, spacing = 0; // of the capitals' height
    float tucking = 0;                     // into the letters on both sides
};

// Dots and typewriters have no smaller letters.
Manner mannerBy(char32_t sign, const Setting& setting, Dice& dice) {
    if (sign == endsManner || setting.isFixed || setting.type.dotsPerEm) return {};
    if (sign == spacesLetters) return {.spacing = dice.from(0.15, 0.42)};
    // A negative spacing draws the next letter in, as `tucking` draws this one towards the letter
    // before.
    if (sign == tucksLetterUp)
        return {dice.from(0.66, 0.8), dice.from(0.22, 0.33), -dice.from(0.16, 0.25), dice.from(0.4, 0.55)};
    if (sign == tucksLetterDown) return {1, -dice.from(0.26, 0.36), -dice.from(0.14, 0.21), dice.from(0.18, 0.27)};
    return {dice.from(0.57, 0.75), sign == raisesLetters ? dice.from(0.36, 0.62) : -dice.from(0.08, 0.3)};
}

// What the font or the network lacks is left out.
std::vector<Sort> setLine(std::u32string_view text, const Setting& setting, float margin, Dice& dice) {
    // `type` is that of the present word and `manner` holds from its sign to the next one or to a
    // blank. Each sort starts where the one before it ends, so whatever shifts a letter shifts the
    // rest of the line as well.
    std::vector<Sort> sorts;
    const Type* type = &setting.type;
    Manner manner;
    for (size_t i = 0; i < text.size();) {
        if (isMannerSign(text[i])) {
            manner = mannerBy(text[i++], setting, dice);
            continue;
        }
        if (text[i] == ' ') manner = {};
        Sort sort = sortFor(text.substr(i), *type, setting);
        // The rise is measured on the full height, so it must come before the shrinking. At a
        // height of 30, a rise of 0.5 and a size of 0.6 give 15 up and a letter of 18.
        sort.raised = manner.rise * sort.type.capitalHeight;
        sort.type.capitalHeight *= manner.size;
        // Moves on before anything can be left out, or a sign without print would be met for ever.
        i += sort.says.size();
        const bool isBlank = sort.glyph == ' ', startsWord = sorts.empty() || sorts.back().glyph == ' ';
        // Drops blanks at the start and behind another blank, and letters without a class or a
        // glyph. Therefore the line starts with a letter and each label has a class.
        if (isBlank ? startsWord : lineClassOf(setting.script, sort.says[0]) < 0 || !type->has(sort.glyph)) continue;
        sort.left = sorts.empty() ? margin : sorts.back().left + sorts.back().width;
        if (isBlank) {
            // Now and then a gap is two to four blanks wide, yet it remains one sort with one
            // label.
            const float wide = dice.percent(6) ? float(2 + dice.below(3)) : setting.isFixed ? 1 : dice.factor(1.12);
            sort.width = setting.wordGap * wide + setting.letterGap -
                         tuckingOfBlank(sorts.back().glyph, text.substr(i), setting);
            // Another type may begin only at a blank, and only where single letters are not
            // borrowed already.
            type = !setting.borrowed && dice.percent(30) ? &setting.other : &setting.type;
        } else {
            if (!startsWord)
                sort.left += dice.around(0.008) * type->capitalHeight +
                             kerning(*type, sorts.back().glyph, sort.glyph, setting) -
                             manner.tucking * type->capitalHeight;
            sort.width = sort.type.advance(sort.glyph) + setting.letterGap + manner.spacing * type->capitalHeight;
            // With a step of 3, a width of 10 becomes 9.
            if (setting.widthStep) sort.width = setting.widthStep * std::round(sort.width / setting.widthStep);
        }
        sorts.push_back(sort);
    }
    // Without a blank at the end, the last sort marks where the ink ends.
    if (!sorts.empty() && sorts.back().glyph == ' ') sorts.pop_back();
    return sorts;
}

// Each bar of a typewriter is bent its own way, and each finger strikes with its own strength.
void print(Sheet& sheet, const std::vector<Sort>& sorts, const LinePlace& place, float unevenness, Dice& dice) {
    const float sway = unevenness * place.capitalHeight;
    for (Sort sort : sorts) {
        if (sort.glyph == ' ') continue;
        // The loop works on a copy, so the ink of one stroke stays with that stroke. It may lose
        // at most 0.015 of the sway but gain more.
        sort.type.inkSpread += sway * std::max(-0.015F, dice.around(0.02));
        strike(sheet, sort.type, sort.glyph,
               {sort.left + sway * dice.around(0.035), place.baseline - sort.raised + sway * dice.around(0.045),
                1 - unevenness * dice.upTo(0.55), unevenness * dice.around(0.25)});
    }
}

// Type that is full of ink, or has lost a corner, prints what is another letter to the eye.
void wearIntoOthers(std::vector<Sort>& sorts, float wear, Dice& dice) {
    constexpr std::u32string_view twins[] = {U"co", U"co", U"ce", U"eo", U"ec", U"ae", U"as", U"an", U"sa", U"se",
                                             U"hb", U"nu", U"un", U"S8", U"C0", U"il", U"ft", U"tf", U"MH", U"mn"};
    // Half of the lines have none of this, nor do those with a wear up to 0.55. At a wear of 1.3
    // the percent is at most 22.5, which makes 45 for each "co" and 11.25 for the others.
    const double percent = dice.percent(50) ? 0 : dice.from(0, 30) * std::max(0.0F, wear - 0.55F);
    for (Sort& sort : sorts)
        for (const std::u32string_view twin : twins)
            if (sort.says[0] == twin[0] && dice.percent(percent * (twin == U"co" ? 2 : 0.5))) sort.glyph = twin[1];
}

// Takes the last words away, or all of them, and puts rubbish in their place.
void endInRubbish(Sheet& sheet, std::vector<Sort>& sorts, const LinePlace& place, Dice& dice) {
    // A 0 means the whole line. Otherwise the line is cut at the first blank from that sort on,
    // and stays as it is if none follows.
    const size_t least = dice.percent(70) ? 0 : size_t(dice.below(int(sorts.size())));
    const auto blank =
        least ? std::ranges::find(sorts.begin() + ptrdiff_t(least), sorts.end(), U' ', &Sort::glyph) : sorts.begin();
    if (blank == sorts.end()) return;
    addRubbish(sheet, place, blank->left + (least ? blank->width : 0), sorts.back().left + sorts.back().width, dice);
    // What is erased is neither printed nor labelled, so the network learns to read nothing in the
    // rubbish. No sort may be left after this.
    sorts.erase(blank, sorts.end());
}

// As the engine measures a line from what it has read there, not always well.
LineScale roughScale(const std::vector<Sort>& sorts, float size, Dice& dice) {
    // The pitch is the mean width of a character and not of a sort, so a ligature of three letters
    // counts as three. At least one letter is needed, as the width is divided by their number.
    float width = 0, letters = 0;
    for (const Sort& sort : sorts) {
        if (sort.glyph == ' ') continue;
        width += sort.width;
        letters += float(sort.says.size());
    }
    return {size * 1.03F * dice.factor(dice.percent(88) ? 1.14 : 1.35), width / letters * dice.factor(1.18)};
}

std::vector<Label> labelsOf(LineScript script, const std::vector<Sort>& sorts, float columnWidth) {
    constexpr float leeway = 1.3F * columnsPerFrame;
    std::vector<Label> labels;
    for (const Sort& sort : sorts) {
        const float width = sort.width / float(sort.says.size()) / columnWidth;
        // A label may be read 1.3 frames to either side of its middle. A wide blank may be read
        // over its whole width.
        const float reach = sort.glyph == ' ' ? std::max(leeway, width / 2) : leeway;
        for (size_t i = 0; i < sort.says.size(); ++i) {
            // A ligature is split evenly. At left 100, a width of 30 and columns of 2 pixels, the
            // letters of "ffi" have their middles at columns 52.5, 57.5 and 62.5.
            const float middle = sort.left / columnWidth + (float(i) + 0.5F) * width;
            labels.push_back({lineClassOf(script, sort.says[i]), middle - reach, middle + reach});
        }
    }
    return labels;
}

}

PrintedLine printLine(const LineTexts& texts, const Typecase& typecase, Dice& dice) {
    // The second throw only counts when the first fails, so about 62 % are press, 20 % typewriter
    // and 18 % till.
    const Printer printer = dice.percent(62) ? Printer::Press : dice.percent(52) ? Printer::Typewriter : Printer::Till;
    const bool isCoarse = dice.percent(16);
    const float size = isCoarse ? dice.from(9, 17) : dice.from(17, 38), margin = size * dice.from(0.3, 0.8);
    const std::u32string text = texts.anyLine(dice, printer == Printer::Till    ? 80
                                                    : printer == Printer::Press ? 20
                                                                                : 12);
    std::vector<Sort> sorts =
        setLine(text, anySetting(texts.script, text, typecase, printer, size, dice), margin, dice);
    // Nothing of the text could be printed, so another line is thrown. What follows relies on a
    // first and a last sort.
    if (sorts.empty()) return printLine(texts, typecase, dice);

    // At a size of 20 the baseline lies at 38 to 39 of 54 rows, which leaves room for raised signs
    // above and for tails below. The part of a pixel keeps letters from meeting the grid in the
    // same way each time.
    const LinePlace place{size * 1.9F + dice.from(0, 1), size};
    Sheet sheet(int(sorts.back().left + sorts.back().width + margin) + 2, int(size * 2.7F));
    const float wear =
        printer == Printer::Press && dice.percent(26)
            ? 0
            : dice.from(printer == Printer::Press ? 0.1 : 0.35, printer == Printer::Typewriter ? 1.3 : 1.1);
    const float unevenness = printer == Printer::Typewriter ? dice.from(0.2, 1) : wear * dice.upTo(0.5);
    // Measured before endInRubbish, which may take all sorts away and leave 0 / 0. The scale is
    // that of the whole line as set.
    const LineScale scale = roughScale(sorts, size, dice);
    // Glyphs must be exchanged, and the end of the line taken away, before anything is struck.
    if (printer == Printer::Typewriter) wearIntoOthers(sorts, wear, dice);
    if (dice.percent(4)) endInRubbish(sheet, sorts, place, dice);
    print(sheet, sorts, place, unevenness, dice);
    if (wear == 0 && size > 26 && dice.percent(8)) hollowOut(sheet, size, dice);
    addSurroundings(sheet, place, dice);

    // Kept here because the sheet is moved away in the next step.
    const int width = sheet.width;
    const ByteRaster image =
        repaired(scanned(std::move(sheet), place, isCoarse ? 0.6F * wear : wear, dice), size, dice);
    // The image may be a whole number of times as wide as the sheet, so baseline and scale grow
    // with it for the strip. Labels count in columns, which stay the same when places and column
    // width grow alike, so they use the lengths of the sheet.
    const float baseline = place.baseline + size * dice.around(0.05), times = float(image.width / width);
    return {stripOf(image, times * baseline, {times * scale.capitalHeight, times * scale.pitch}),
            labelsOf(texts.script, sorts, scale.columnWidth())};
}

}
