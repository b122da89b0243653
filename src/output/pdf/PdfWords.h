#pragma once

// Writes words into a text object of a PDF page, each at its own place and as wide as it was printed.

#include "engine/Parameters.h"
#include "imaging/rects/Box.h"
#include "output/PrintedWords.h"
#include "output/StandardFonts.h"

struct PdfSettings {
    int mode; // PdfMode
    int leastConfidence;
    bool figuresOnly;
};

// The name of a standard font, by its place in their list, among the page's resources.
inline std::string pdfFontName(size_t standardFont) { return "/F" + std::to_string(standardFont + 1); }

class PdfWords {
public:
    explicit PdfWords(const PdfSettings& settings) : settings_(settings) {}

    void writeBlock(const TextBlockRecord&);

private:
    void writeWord(const PrintedWord&);
    void writeInLine(const PageLine&, PrintedWord capital, PrintedWord next);
    void moveTo(double left, double up); // points
    void startRun();
    void endRun();
    void chooseFont(const FontTableEntry&);
    void stretchTo(const PrintedWord&, double width);
    void writeCharacters(const PrintedWord&);
    int thousandthsOf(uint8_t code) const; // of the font's size
    double pointsInRun(int thousandths) const { return thousandths * fontSize_ * stretch_ / 1e5; }
    bool isInvisible() const { return settings_.mode == PdfMode::InvisibleText; }
    uint8_t shownCode(uint8_t) const;
    bool isShownAsPicture(const WordValues&) const;

    const PdfSettings& settings_;
    // As the reader has them
    size_t font_ = standardFonts.size();
    int fontSize_ = 0, x_ = 0, y_ = 0; // tenths of a point
    double stretch_ = 100;             // percent
    double pen_ = 0;                   // behind the last character, in points
    bool isInRun_ = false;             // of words that follow each other in one operator
};

// Shows a part of the page image at its place. Comes within a text object, which it ends and opens again.
void writePdfPicture(Box pixels);
