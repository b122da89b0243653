#include "output/postscript/PostScriptWords.h"

#include "classify/languages/CharTables.h"
#include "engine/PageGeometry.h"
#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/StandardFonts.h"
#include "output/WordPlaces.h"
#include "output/postscript/PostScriptParts.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <span>

namespace {

constexpr double markSize = 0.65, markRise = 0.35; // of the font's size

void selectFont(const FontTableEntry& font, double size) {
    std::string name(standardFonts[standardFontFor(font)].name);
    const bool isNarrow = font.name == "HC";
    if (isNarrow) name.insert(std::string_view("Helvetica").size(), "-Narrow");
    printLine(size, "/_" + name, "F");
}

double lengthOf(std::span<const PrintedCharacter> characters, int font) {
    const StandardFont& looks = standardFonts[standardFontFor(Fa_Font(font))].font;
    double width = 0;
    for (const auto& [code, shift] : characters) width += widthOf(looks, code) * (shift ? markSize : 1);
    return width;
}

}

void PostScriptWords::writeBlock(TextBlockRecord& block) {
    PrintedWords words(block);
    if (!settings_.zonePictures) chooseColourOfBlock(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        words.forEachOf(*line, [&](const PrintedWord& word) { writeWord(block, word); });
        if (!settings_.zonePictures) noteLineEnd(*line);
    }
}

void PostScriptWords::writeWord(const TextBlockRecord& block, const PrintedWord& word) {
    if (isShownAsPicture(block, *word.values)) return drawPageRect(pixelsOf(*word.values));
    const PaperPlace place = placeOf(*word.values);
    const std::span<const PrintedCharacter> all = word.characters;
    const double scale = (place.right - place.left) / std::max(lengthOf(all, word.font), 1.0);
    double left = place.left;
    for (auto start = all.begin(); start != all.end();) {
        const auto end = std::find_if(start, all.end(), [&](const auto& other) { return other.shift != start->shift; });
        const std::span<const PrintedCharacter> part(start, end);
        const double right = end == all.end() ? place.right : left + scale * lengthOf(part, word.font);
        writeCharacters(part, word.font, {left, right, word.baseline});
        left = right;
        start = end;
    }
}

// All of them raised, lowered, or neither
void PostScriptWords::writeCharacters(std::span<const PrintedCharacter> characters, int font, const PaperPlace& place) {
    const int points = Fa_Font(font).pointSize, shift = characters[0].shift;
    if (shift || font != font_) selectFont(Fa_Font(font), shift ? points * markSize : points);
    font_ = shift ? unset : font;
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
    return Eng_Page().rows.first && (isPoor || block.codePage != WindowsPage::Western);
}
