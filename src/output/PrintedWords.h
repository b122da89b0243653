#pragma once

// The words of a block as documents show them that set each word at its own place.

#include "pagetext/PageTextModel.h"

#include <functional>

struct PrintedCharacter {
    uint8_t code; // in the page's code page
    int shift;    // above 0: raised, below 0: lowered
};

struct PrintedWord {
    std::vector<PrintedCharacter> characters;
    int font = 0;
    const WordValues* values = nullptr;
    bool endsLine = false, isUnderlined = false;
    bool hasDropCapital = false; // at its start
    bool goesOn = false;         // it is but the drop capital, and the rest comes as the next word
    double baseline = 0;         // of its line, in points from the top of the page; of a drop capital alone its own
};

class PrintedWords {
public:
    explicit PrintedWords(const TextBlockRecord&);

    // Lines come in their order. A leader is a word, too.
    void forEachOf(PageLine&, const std::function<void(const PrintedWord&)>& use);

private:
    void useLeader(const PageLine&, const WhiteMarkup&, const std::function<void(const PrintedWord&)>& use);
    void takeCharacters(int first, int last);
    void takeMarkers(int charIndex);
    void takeFont(int charIndex);

    const TextBlockRecord& block_;
    const TextChange* nextFontChange_;
    const PageMarker* nextMarker_ = nullptr;
    bool isLowered_ = false, isRaised_ = false, isUnderlined_ = false;
    PrintedWord word_;
};
