#include "output/PrintedWords.h"

#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/WordPlaces.h"
#include "pagetext/FontTable.h"

PrintedWords::PrintedWords(const TextBlockRecord& block) : block_(block), nextFontChange_(block.fontChanges.first) {
    word_.font = isUsableFont(block.firstFont) ? block.firstFont : 0;
}

void PrintedWords::forEachOf(PageLine& line, const std::function<void(const PrintedWord&)>& use) {
    nextMarker_ = line.markers.first;
    isLowered_ = isRaised_ = false;
    LineWord word = firstWordOf(line);
    do {
        if (PageLine* apart = Fa_TakeContinuation(line, word.gapBefore)) {
            forEachOf(*apart, use);
            continue;
        }
        word_.characters.clear();
        takeCharacters(word.firstChar, word.lastChar);
        if (!word.gapAfter) takeMarkers(line.lastChar + 1);
        if (word_.characters.empty()) continue;
        takeFont(word.firstChar);
        word_.values = word.gapBefore ? &word.gapBefore->word : &line.firstWord;
        word_.endsLine = !word.gapAfter;
        const bool isDropCapital = line.lineBox && !word.gapBefore;
        word_.baseline = isDropCapital ? placeOf(*word_.values).baseline : pointsOf(block_.originY + line.baseline);
        use(word_);
    } while (moveToNextWord(line, word));
}

void PrintedWords::takeCharacters(int first, int last) {
    for (int i = first; i <= last; i++) {
        takeMarkers(i);
        for (const char code : shownForm(block_.chars[size_t(i)].code))
            word_.characters.push_back({uint8_t(code), isRaised_ - isLowered_});
    }
}

void PrintedWords::takeMarkers(int charIndex) {
    for (; nextMarker_ && nextMarker_->charIndex <= charIndex; nextMarker_ = nextMarker_->next) {
        switch (nextMarker_->letter) {
        case 'B': isLowered_ = !isLowered_; break;
        case 'S': isRaised_ = !isRaised_; break;
        case 'H': word_.characters.push_back({'-', 0}); break; // a word goes on in the next line
        }
    }
}

void PrintedWords::takeFont(int charIndex) {
    for (; nextFontChange_ && nextFontChange_->charIndex <= charIndex; nextFontChange_ = nextFontChange_->next)
        if (isUsableFont(nextFontChange_->value)) word_.font = nextFontChange_->value;
    Out_FontTable()[size_t(word_.font)].isUsed = true;
}
