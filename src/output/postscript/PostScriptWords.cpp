/*
 * Writes the words of a block as PostScript text, each at its place on the page. writeBlock walks
 * the lines, draws underlines and hands the words to writeWord, which chooses between a cutting of
 * the page image, a drawn check box, a drop capital and plain text. Text ends up in
 * writeCharacters, which handles a run of one shift and remembers in font_ what it chose last.
 * Each way leaves the current point behind the word, where noteLineEnd puts its marks.
 */
#include "output/postscript/PostScriptWords.h"

#include "classify/languages/CharTables.h"
#include "engine/PageGeometry.h"
#include "format/LineWalkers.h"
#include "imaging/rects/BoxSize.h"
#include "output/PagePrinting.h"
#include "output/StandardFonts.h"
#include "output/WordPlaces.h"
#include "output/postscript/PostScriptParts.h"
#include "pagetext/FontTable.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>

namespace {

constexpr double markSize = 0.65, markRise = 0.35; // of the font's size

std::string nameOf(const FontTableEntry& font) {
    constexpr int narrow = 90; // percent
    std::string name(standardFonts[standardFontFor(font)].name);
    // Turns Helvetica-Bold into Helvetica-Narrow-Bold, so the standard name has to begin with
    // Helvetica. The result must be among the fonts of the prolog.
    if (font.name == "HC" && font.widthRatio < narrow) name.insert(std::string_view("Helvetica").size(), "-Narrow");
    return "/_" + name;
}

// Serifs are misjudged more often than they come and go within a line of one size and weight.
FontTableEntry faceInLine(int font, const PageLine& line) {
    FontTableEntry shown = Fa_Font(font);
    const FontTableEntry& usual = Fa_Font(line.formatFont);
    // The sizes may differ by a quarter of the usual one: in a line of 12 points, 9 to 15 pass.
    // Only the name is replaced, in a copy; size and style stay those of the word.
    const bool isAlike = shown.pitch == variablePitch && usual.pitch == variablePitch &&
                         shown.isBold() == usual.isBold() &&
                         4 * std::abs(shown.pointSize - usual.pointSize) <= usual.pointSize;
    if (isAlike) shown.name = usual.name;
    return shown;
}

void underline(const PaperPlace& place, int font) {
    const double size = Fa_Font(font).pointSize;
    // At 12 points the rule starts 1.7 points below the baseline and is 0.67 thick.
    printLine(place.left, -place.baseline - size / 7, place.right - place.left, size / 18, "rectfill");
}

bool isBox(const PrintedWord& word, uint8_t sign) {
    // The word must consist of the sign alone and be nearly square: with a height of 40, widths
    // from 31 to 53 pass.
    return std::ranges::equal(word.characters, shownForm(sign), {}, &PrintedCharacter::code) &&
           4 * Box_Width(word.values->box) > 3 * Box_Height(word.values->box) &&
           3 * Box_Width(word.values->box) < 4 * Box_Height(word.values->box);
}

// The fonts have no check boxes.
void drawBox(const PaperPlace& place, bool isTicked) {
    // The word's width serves as the height too, and the box reaches a tenth of it below the
    // baseline.
    const double side = place.right - place.left, bottom = -place.baseline - side / 10;
    printLine("gsave", 0.6, "setlinewidth", place.left, bottom, side, side, "rectstroke");
    if (isTicked)
        printLine(place.left, bottom, "moveto", side, side, "rlineto", -side, 0, "rmoveto", side, -side,
                  "rlineto stroke");
    // grestore brings back the line width and the old current point, so the point is moved behind
    // the box as text would leave it.
    printLine("grestore", place.right, -place.baseline, "moveto");
}

// And further letters. Without the boxes of characters they can't be told apart.
bool holdsDropCapital(const PrintedWord& word, const PageLine& line) {
    return word.hasDropCapital && word.characters.size() > 1 && Box_Height(charsOf(line)[0].box) > 1;
}

// Raised and lowered characters count with their smaller size. writeWord uses the lengths in
// proportion to each other, so their unit does not matter.
double lengthOf(std::span<const PrintedCharacter> characters, const FontTableEntry& font) {
    const StandardFont& looks = standardFonts[standardFontFor(font)].font;
    double width = 0;
    for (const auto& [code, shift] : characters) width += widthOf(looks, code) * (shift ? markSize : 1);
    return width;
}

}

void PostScriptWords::writeBlock(TextBlockRecord& block) {
    PrintedWords words(block);
    if (!settings_.zonePictures) chooseColourOfBlock(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        std::optional<double> underlinedUpTo;
        words.forEachOf(*line, [&](const PrintedWord& word) {
            const PaperPlace place = placeOf(*word.values);
            // The rule starts where that of the word before ended, which also covers the blank
            // between them. It is drawn first so that writeWord has the last say on the current
            // point.
            if (word.isUnderlined)
                underline({underlinedUpTo.value_or(place.left), place.right, word.baseline}, word.font);
            underlinedUpTo = word.isUnderlined ? std::optional(place.right) : std::nullopt;
            writeWord(*line, word);
        });
        if (!settings_.zonePictures) noteLineEnd(*line);
    }
}

// The capital stands on a later line than the small letters that were read with it.
void PostScriptWords::writeWithDropCapital(const PageLine& line, const PrintedWord& word) {
    constexpr double capitalHeight = 0.68; // of the font's size
    const std::span<const PrintedCharacter> all = word.characters;
    const Box& capital = charsOf(line)[0].box;
    const PaperPlace place = placeOf(*word.values);
    // The capital's last pixel belongs to it, hence the + 1: a right of 149 at 300 dots per inch
    // ends at 150 * 72 / 300 = 36 points. The small letters start there.
    const double end = double(capital.right + 1) * pointsPerInch / Eng_Page().xDpi;
    FontTableEntry large = Fa_Font(line.formatFont);
    // A capital 104 pixels high at 300 dots per inch has 24.96 points, and divided by 0.68 that
    // makes a font of 36, rounded down.
    large.pointSize = int(Box_Height(capital) * pointsPerInch / capitalHeight / Eng_Page().yDpi);
    writeCharacters(all.first(1), large, {place.left, end, place.baseline});
    writeCharacters(all.subspan(1), Fa_Font(line.formatFont), {end, place.right, word.baseline});
}

void PostScriptWords::writeWord(const PageLine& line, const PrintedWord& word) {
    const PaperPlace place = placeOf(*word.values);
    // Tested before the others, since a word shown as a picture needs neither a font nor a split
    // into runs.
    if (isShownAsPicture(*line.block, *word.values)) {
        drawPageRect(pixelsOf(*word.values));
        return printLine(place.right, -word.baseline, "moveto"); // as text leaves it
    }
    if (holdsDropCapital(word, line)) return writeWithDropCapital(line, word);
    const FontTableEntry font = faceInLine(word.font, line);
    const std::span<const PrintedCharacter> all = word.characters;
    if (const bool isTicked = isBox(word, Sign::TickedBox); isTicked || isBox(word, Sign::CheckBox))
        return drawBox({place.left, place.right, word.baseline}, isTicked);
    // The 1.0 prevents a division by zero when the characters have no width. With lengths of 600
    // and 390 for a word and its raised mark in 99 points, the scale is 0.1 and the mark starts 60
    // points on.
    const double scale = (place.right - place.left) / std::max(lengthOf(all, font), 1.0);
    double left = place.left;
    for (auto start = all.begin(); start != all.end();) {
        const auto end = std::find_if(start, all.end(), [&](const auto& other) { return other.shift != start->shift; });
        const std::span<const PrintedCharacter> part(start, end);
        // The last run ends at the word's own right edge, so rounding can't move it.
        const double right = end == all.end() ? place.right : left + scale * lengthOf(part, font);
        writeCharacters(part, font, {left, right, word.baseline});
        left = right;
        start = end;
    }
}

// All of them raised, lowered, or neither
void PostScriptWords::writeCharacters(std::span<const PrintedCharacter> characters, const FontTableEntry& font,
                                      const PaperPlace& place) {
    // Needs at least one character, as the first one's shift stands for the whole run. At 12
    // points, a shift of 1 gives a size of 7.8 and a rise of 4.2; -1 lowers by as much.
    const int points = font.pointSize, shift = characters[0].shift;
    const std::pair wanted(shift ? points * markSize : points, nameOf(font));
    // The font stays in force from word to word, so F is printed only when size or name change.
    if (wanted != font_) printLine(wanted.first, wanted.second, "F");
    font_ = wanted;
    printLine(place.left, shift * points * markRise - place.baseline, "moveto");
    Out_PutChar('(');
    for (const PrintedCharacter& character : characters) printInString(character.code);
    if (settings_.fitsWords)
        printLine(")", place.right, "FittedShow");
    else
        printLine(") show");
}

// The fonts of printers have Western letters only.
bool PostScriptWords::isShownAsPicture(const TextBlockRecord& block, const WordValues& word) const {
    constexpr int leastConfidence = 151;
    const bool isPoor = settings_.wordPictures && word.confidence < leastConfidence;
    // Without rows of the page image a word is written as text, whatever its confidence or code
    // page. With them, a code page other than the Western one is reason enough for a picture, even
    // when wordPictures is off.
    return Eng_Page().rows.first && (isPoor || block.codePage != WindowsPage::Western);
}
