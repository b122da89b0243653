#pragma once

// The text of a block's lines, with elements for what is bold, italic, underlined, raised or lowered.

#include "format/LineWalkers.h"
#include "output/Listings.h"
#include "output/html/HtmlStyles.h"
#include "output/html/LineEndHyphens.h"

#include <string>
#include <vector>

const WhiteMarkup* dotsAtEnd(const PageLine&); // a leader behind its last word, or null

class HtmlWords {
public:
    HtmlWords(const TextBlockRecord&, const HtmlStyles&);

    // Around the text of one element, which has that font.
    void start(int font);
    void finish();
    void breakOff(); // instead, where the next page may go on with the sentence
    // What stands before the gap has that style.
    void startLabel(const WhiteMarkup& end, const std::string& style);
    // It is a cell of its own, which is open already. What stands behind the gap goes into the next one.
    void startLabelCell(const WhiteMarkup& end, const std::string& attributesOfNext);
    void goOnIn(HtmlWords& ofOtherBlock); // the same element

    // Lines and their words come in their order, but for those of cells.
    void startLine(const PageLine&, const PageLine* next = nullptr); // in the same element, when it is known
    void startLineOfCell(const PageLine&, int firstChar);
    void writeAllWords(const WhiteMarkup* end = nullptr); // that white, and what is behind it, stays out
    void writeTypedWords(const Listing&);                 // at their places
    void writeWord(const LineWord&);
    void writeGap(const WhiteMarkup&);
    void writeBlank() { white_.assign(1, u' '); }
    void endLine(bool goesOn); // the next line belongs to the same element

private:
    struct Style {
        int font;
        bool isUnderlined;
        int shift; // above 0: raised, below 0: lowered
        bool operator==(const Style&) const = default;
    };

    void startFonts();
    void endLabel();
    void takeChanges(int charIndex);
    void showStyle();
    void closeElements();
    void putWhite();
    void put(char16_t);

    const TextBlockRecord& block_;
    const HtmlStyles& styles_;
    const TextChange* nextFontChange_ = nullptr;
    const PageMarker* nextMarker_ = nullptr;
    const PageLine* line_ = nullptr;
    const WhiteMarkup* endOfLabel_ = nullptr;
    std::string behindLabel_; // markup
    Style style_{}, shown_{};
    int font_ = 0;                  // of the element around
    int cellGap_ = 0;               // as wide a gap shows
    std::vector<std::string> open_; // elements
    std::u16string white_;          // between words; it is written with the next one
    bool endsInsideWord_ = false;   // the hyphen is not written
    LineEndHyphen hyphen_ = LineEndHyphen::None;
};
