#include "output/pdf/PdfWords.h"

#include "engine/PageGeometry.h"
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/WordPlaces.h"
#include "output/pdf/PdfPictures.h"
#include "pagetext/FontTable.h"
#include "text/Signs.h"

#include <algorithm>
#include <cmath>

namespace {

double raisedOnScan(const WordValues& word) {
    const auto& lowered = Out_Document().rowsLowered;
    return lowered ? double(lowered(pixelsOf(word).left)) * pointsPerInch / Eng_Page().yDpi : 0;
}

}

void PdfWords::writeBlock(const TextBlockRecord& block) {
    PrintedWords words(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line))
        words.forEachOf(*line, [this](const PrintedWord& word) { writeWord(word); });
}

void PdfWords::writeWord(const PrintedWord& word) {
    chooseFont(Fa_Font(word.font));
    const PaperPlace place = placeOf(*word.values);
    const double width = place.right - place.left;
    moveTo(place.left, isInvisible() ? raisedOnScan(*word.values) - place.baseline : -word.baseline);
    if (!isShownAsPicture(*word.values)) return writeCharacters(word, width);
    printLine(3, "Tr");
    writeCharacters(word, width);
    printLine(0, "Tr");
    writePdfPicture(pixelsOf(*word.values));
    x_ = y_ = 0;
}

// Places count from the word before, in tenths of a point, so that no rounding adds up.
void PdfWords::moveTo(double left, double up) {
    const int x = int(std::lround(left * 10)), y = int(std::lround(up * 10));
    printLine((x - x_) / 10.0, (y - y_) / 10.0, "Td");
    x_ = x;
    y_ = y;
}

void PdfWords::chooseFont(const FontTableEntry& entry) {
    const size_t font = standardFontFor(entry);
    if (font == font_ && entry.pointSize == fontSize_) return;
    font_ = font;
    fontSize_ = entry.pointSize;
    printLine(pdfFontName(font_), fontSize_, "Tf");
}

bool PdfWords::isShownAsPicture(const WordValues& word) const {
    return settings_.mode == PdfMode::TextAndWordPictures &&
           (word.confidence < settings_.leastConfidence || (settings_.figuresOnly && word.kind != WordKind::Figures));
}

void PdfWords::stretch(double percent) {
    const double rounded = std::round(percent * 10) / 10;
    if (rounded != stretch_) printLine(rounded, "Tz");
    stretch_ = rounded;
}

// Who searches for a word types a hyphen, and a printed one may have been read as a dash.
uint8_t PdfWords::shownCode(uint8_t code) const {
    const bool isDash = code == Sign::ShortDash || code == Sign::Dash;
    return isDash && isInvisible() ? '-' : code;
}

// Searchers would take raised letters for a line of their own.
void PdfWords::writeCharacters(const PrintedWord& word, double width) {
    constexpr int shiftInPoints = 5;
    int thousandths = 0, shift = 0;
    for (const auto& [code, _] : word.characters) thousandths += widthOf(standardFonts[font_].font, shownCode(code));
    stretch(std::max(width, 0.1) * 1e5 / (thousandths * fontSize_));

    Out_PutChar('(');
    for (const PrintedCharacter& character : word.characters) {
        if (character.shift != shift && !isInvisible()) {
            shift = character.shift;
            printItem(") Tj\n");
            printLine(shift * shiftInPoints, "Ts");
            Out_PutChar('(');
        }
        printInString(shownCode(character.code));
    }
    if (isInvisible() && !word.endsLine) Out_PutChar(' '); // not every reader sees the white between words
    printItem(") Tj\n");
    if (shift) printLine(0, "Ts");
}
