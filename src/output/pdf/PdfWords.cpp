#include "output/pdf/PdfWords.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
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
    block_ = &block;
    nextFontChange_ = block.fontChanges.first;
    font_ = isUsableFont(block.firstFont) ? block.firstFont : 0;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) writeWords(*line);
}

void PdfWords::writeWords(PageLine& line) {
    nextMarker_ = line.markers.first;
    isLowered_ = isRaised_ = false;
    LineWord word = firstWordOf(line);
    do {
        if (PageLine* apart = Fa_TakeContinuation(line, word.gapBefore))
            writeWords(*apart);
        else
            writeWord(line, word);
    } while (moveToNextWord(line, word));
}

void PdfWords::writeWord(const PageLine& line, const LineWord& word) {
    takeCharacters(line, word);
    if (characters_.empty()) return;
    chooseFont(word.firstChar);
    const WordValues& values = word.gapBefore ? word.gapBefore->word : line.firstWord;
    const PaperPlace place = placeOf(values);
    const double width = place.right - place.left;
    moveTo(place.left, -place.baseline + raisedOnScan(values));
    if (!isShownAsPicture(values)) return writeCharacters(width);
    printLine(3, "Tr");
    writeCharacters(width);
    printLine(0, "Tr");
    writePdfPicture(pixelsOf(values));
    readersX_ = readersY_ = 0;
}

// Places count from the word before, in tenths of a point, so that no rounding adds up.
void PdfWords::moveTo(double left, double up) {
    const int x = int(std::lround(left * 10)), y = int(std::lround(up * 10));
    printLine((x - readersX_) / 10.0, (y - readersY_) / 10.0, "Td");
    readersX_ = x;
    readersY_ = y;
}

void PdfWords::takeCharacters(const PageLine& line, const LineWord& word) {
    characters_.clear();
    for (int i = word.firstChar; i <= word.lastChar; i++) {
        takeMarkers(i);
        for (const char code : shownForm(block_->chars[size_t(i)].code))
            characters_.push_back({withPlainDash(uint8_t(code)), rise()});
    }
    if (!word.gapAfter) takeMarkers(line.lastChar + 1);
}

void PdfWords::takeMarkers(int charIndex) {
    for (; nextMarker_ && nextMarker_->charIndex <= charIndex; nextMarker_ = nextMarker_->next) {
        switch (nextMarker_->letter) {
        case 'B': isLowered_ = !isLowered_; break;
        case 'S': isRaised_ = !isRaised_; break;
        case 'H': characters_.push_back({'-', rise()}); break;
        }
    }
}

void PdfWords::chooseFont(int charIndex) {
    for (; nextFontChange_ && nextFontChange_->charIndex <= charIndex; nextFontChange_ = nextFontChange_->next)
        if (isUsableFont(nextFontChange_->value)) font_ = nextFontChange_->value;
    if (font_ == readersFont_) return;
    readersFont_ = font_;
    FontTableEntry& font = Out_FontTable()[size_t(font_)];
    font.isUsed = true;
    printLine(pdfFontName(standardFontFor(font)), font.pointSize, "Tf");
}

// Who searches for a word types a hyphen, and a printed one may have been read as a dash.
uint8_t PdfWords::withPlainDash(uint8_t code) const {
    const bool isDash = code == Sign::ShortDash || code == Sign::Dash;
    return isDash && settings_.mode == PdfMode::InvisibleText ? '-' : code;
}

int PdfWords::rise() const {
    constexpr int points = 5;
    if (settings_.mode == PdfMode::InvisibleText) return 0; // readers take raised text for a line of its own
    return isLowered_ ? -points : isRaised_ ? points : 0;
}

bool PdfWords::isShownAsPicture(const WordValues& word) const {
    return settings_.mode == PdfMode::TextAndWordPictures &&
           (word.confidence < settings_.leastConfidence || (settings_.figuresOnly && word.kind != WordKind::Figures));
}

void PdfWords::writeCharacters(double width) {
    const FontTableEntry& font = Fa_Font(font_);
    const StandardFont& shown = standardFonts[standardFontFor(font)].font;
    int thousandths = 0;
    for (const ShownCharacter& character : characters_) thousandths += widthOf(shown, character.code);
    const double stretch = std::round(std::max(width, 0.1) * 1e6 / (thousandths * font.pointSize)) / 10;
    if (stretch != readersStretch_) printLine(stretch, "Tz");
    readersStretch_ = stretch;

    int shownRise = 0;
    Out_PutChar('(');
    for (const auto& [code, rise] : characters_) {
        if (rise != shownRise) {
            printItem(") Tj\n");
            printLine(rise, "Ts");
            Out_PutChar('(');
            shownRise = rise;
        }
        printInString(code);
    }
    printItem(") Tj\n");
    if (shownRise) printLine(0, "Ts");
}
