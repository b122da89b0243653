#include "output/postscript/PostScriptWords.h"

#include "classify/languages/CharTables.h"
#include "engine/PageGeometry.h"
#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/StandardFonts.h"
#include "output/WordPlaces.h"
#include "output/postscript/LayoutNotes.h"
#include "output/postscript/PostScriptPictures.h"
#include "pagetext/FontTable.h"

namespace {

void selectFont(const FontTableEntry& font) {
    std::string name(standardFonts[standardFontFor(font)].name);
    const bool isNarrow = font.name == "HC";
    if (isNarrow) name.insert(std::string_view("Helvetica").size(), "-Narrow");
    printLine(font.pointSize, "/_" + name, "F");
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
    if (word.font != font_) selectFont(Fa_Font(word.font));
    font_ = word.font;
    const PaperPlace place = placeOf(*word.values);
    printLine(place.left, -word.baseline, "moveto");
    Out_PutChar('(');
    for (const PrintedCharacter& character : word.characters) printInString(character.code);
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
