#include "output/pdf/PdfWords.h"

#include "engine/PageGeometry.h"
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/WordPlaces.h"
#include "pagetext/FontTable.h"
#include "text/Signs.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <utility>

namespace {

double raisedOnScan(const WordValues& word) {
    const auto& lowered = Out_Document().rowsLowered;
    return lowered ? double(lowered(pixelsOf(word).left)) * pointsPerInch / Eng_Page().yDpi : 0;
}

double halfPixel() { return pointsPerInch / 2.0 / Eng_Page().xDpi; } // in points

}

void PdfWords::writeBlock(const TextBlockRecord& block) {
    PrintedWords words(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        std::optional<PrintedWord> capital;
        words.forEachOf(*line, [&](const PrintedWord& word) {
            if (word.hasDropCapital && isInvisible())
                capital = word;
            else if (capital)
                writeInLine(*line, *std::exchange(capital, std::nullopt), word);
            else
                writeWord(word);
        });
        if (capital) writeWord(*capital);
    }
    endRun();
}

// Text is found only when its drop capital stands in its line.
void PdfWords::writeInLine(const PageLine& line, PrintedWord capital, PrintedWord next) {
    WordValues values = *next.values;
    values.box.left = capital.values->box.left;
    if (capital.goesOn) {
        next.values = &values;
        next.characters.insert(next.characters.begin(), capital.characters.begin(), capital.characters.end());
    } else {
        values.box.right = capital.values->box.right;
        capital.values = &values;
        capital.font = line.formatFont;
        writeWord(capital);
    }
    writeWord(next);
}

void PdfWords::writeWord(const PrintedWord& word) {
    chooseFont(Fa_Font(word.font));
    const PaperPlace place = placeOf(*word.values);
    stretchTo(word, std::max(place.right - place.left, 0.1));
    moveTo(place.left, isInvisible() ? raisedOnScan(*word.values) - place.baseline : -word.baseline);
    if (!isShownAsPicture(*word.values)) return writeCharacters(word);
    endRun();
    printLine(3, "Tr");
    writeCharacters(word);
    endRun();
    printLine(0, "Tr");
    writePdfPicture(pixelsOf(*word.values));
    x_ = y_ = 0;
}

void PdfWords::startRun() {
    if (!isInRun_) printItem("[(");
    isInRun_ = true;
}

void PdfWords::endRun() {
    if (isInRun_) printItem(")]TJ\n");
    isInRun_ = false;
}

// Places of lines count from the line before, in tenths of a point, so that no rounding adds up. Within a line words
// move to where they stand by thousandths of their font's size.
void PdfWords::moveTo(double left, double up) {
    const bool isOnLine = std::abs(up * 10 - y_) <= 10 * halfPixel();
    const int x = int(std::lround(left * 10)), y = isOnLine ? y_ : int(std::lround(up * 10));
    if (isInRun_ && isOnLine) {
        if (std::abs(pen_ - left) <= halfPixel()) return;
        const int back = int(std::lround((pen_ - left) / pointsInRun(10))) * 10;
        printItem(")");
        printItem(back);
        printItem("(");
        pen_ -= pointsInRun(back);
        return;
    }
    endRun();
    printLine((x - x_) / 10.0, (y - y_) / 10.0, "Td");
    x_ = x;
    y_ = y;
    pen_ = x / 10.0;
}

void PdfWords::chooseFont(const FontTableEntry& entry) {
    const size_t font = standardFontFor(entry);
    if (font == font_ && entry.pointSize == fontSize_) return;
    endRun();
    font_ = font;
    fontSize_ = entry.pointSize;
    printLine(pdfFontName(font_), fontSize_, "Tf");
}

bool PdfWords::isShownAsPicture(const WordValues& word) const {
    return settings_.mode == PdfMode::TextAndWordPictures &&
           (word.confidence < settings_.leastConfidence || (settings_.figuresOnly && word.kind != WordKind::Figures));
}

// Who searches for a word types a hyphen, and a printed one may have been read as a short dash.
uint8_t PdfWords::shownCode(uint8_t code) const { return code == Sign::ShortDash && isInvisible() ? '-' : code; }

int PdfWords::thousandthsOf(uint8_t code) const { return widthOf(standardFonts[font_].font, shownCode(code)); }

// Neighbours are mostly stretched alike. Another value is worth its room when the word would end a pixel off.
void PdfWords::stretchTo(const PrintedWord& word, double width) {
    int thousandths = 0;
    for (const auto& [code, _] : word.characters) thousandths += thousandthsOf(code);
    if (std::abs(pointsInRun(thousandths) - width) <= 2 * halfPixel()) return;
    endRun();
    const double percent = width * 1e5 / (thousandths * fontSize_), whole = std::round(percent);
    const bool isExact = std::abs(whole / percent - 1) * width <= halfPixel();
    stretch_ = isExact ? whole : std::round(percent * 10) / 10;
    printLine(stretch_, "Tz");
}

// Searchers would take raised letters for a line of their own.
void PdfWords::writeCharacters(const PrintedWord& word) {
    constexpr int shiftInPoints = 5;
    int shift = 0;
    const auto shiftTo = [&](int wanted) {
        if (wanted == shift || isInvisible()) return;
        endRun();
        printLine(wanted * shiftInPoints, "Ts");
        shift = wanted;
    };
    const auto show = [this](uint8_t code) {
        startRun();
        printInString(shownCode(code));
        pen_ += pointsInRun(thousandthsOf(code));
    };
    for (const PrintedCharacter& character : word.characters) {
        shiftTo(character.shift);
        show(character.code);
    }
    if (isInvisible() && !word.endsLine) show(' '); // not every reader sees the white between words
    shiftTo(0);
}
