#pragma once

// Writes the text of blocks into a text object of a PDF page: every word at its own place, as wide as it was printed.

#include "format/LineWalkers.h"
#include "output/StandardFonts.h"
#include "pagetext/PageTextModel.h"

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
    struct ShownCharacter {
        uint8_t code;
        int rise; // points
    };

    void writeWords(PageLine&);
    void writeWord(const PageLine&, const LineWord&);
    void moveTo(double left, double up); // points
    void writeCharacters(double width);
    void takeCharacters(const PageLine&, const LineWord&);
    void takeMarkers(int charIndex);
    uint8_t withPlainDash(uint8_t code) const;
    int rise() const;
    void chooseFont(int charIndex);
    bool isShownAsPicture(const WordValues&) const;

    const PdfSettings& settings_;
    const TextBlockRecord* block_ = nullptr;
    const TextChange* nextFontChange_ = nullptr;
    const PageMarker* nextMarker_ = nullptr;
    std::vector<ShownCharacter> characters_; // of the word at hand
    bool isLowered_ = false, isRaised_ = false;
    int font_ = 0;
    int readersFont_ = unset, readersX_ = 0, readersY_ = 0;
    double readersStretch_ = 100; // percent
};
