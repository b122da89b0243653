/*
 * Cuts the lines of a block into words ready for printing and hands each to a callback with its
 * characters, font and baseline. One word_ is reused throughout, so the callback's reference holds
 * only during the call. Markers start anew with each line, but font changes run on through the
 * block, so lines must be passed in reading order.
 */
#include "output/PrintedWords.h"

#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/WordPlaces.h"
#include "output/plain/TextCells.h"
#include "pagetext/FontTable.h"

namespace {

// Its own font is as small as the digits are.
PrintedWord raised(PrintedWord number, const PageLine& line) {
    for (PrintedCharacter& digit : number.characters) digit.shift = 1;
    number.font = line.formatFont;
    return number;
}

} // namespace

PrintedWords::PrintedWords(const TextBlockRecord& block) : block_(block), nextFontChange_(block.fontChanges.first) {
    word_.font = isUsableFont(block.firstFont) ? block.firstFont : 0;
}

void PrintedWords::forEachOf(PageLine& line, const std::function<void(const PrintedWord&)>& use) {
    nextMarker_ = line.markers.first;
    isLowered_ = isRaised_ = isUnderlined_ = false;
    const int wide = leastCellGap(line);
    double baseline = baselineOfWords(line);
    LineWord word = firstWordOf(line);
    do {
        // A part of the line that stands apart is printed by a call of its own, with its own
        // markers and baseline.
        if (PageLine* apart = Fa_TakeContinuation(line, word.gapBefore)) {
            forEachOf(*apart, use);
            continue;
        }
        if (const WhiteMarkup* gap = word.gapBefore) {
            useLeader(line, *gap, use);
            // Only a wide gap brings a new baseline; words with narrow gaps share one.
            if (gap->gapRight - gap->gapLeft >= wide) baseline = baselineBehind(*gap);
        }
        word_.characters.clear();
        takeCharacters(word.firstChar, word.lastChar);
        word_.isUnderlined = isUnderlined_;
        // Takes markers behind the last character, such as the hyphen of a divided word. The
        // underline is noted before, so a closing 'U' here does not remove it.
        if (!word.gapAfter) takeMarkers(line.lastChar + 1);
        if (word_.characters.empty()) continue;
        takeFont(word.firstChar);
        word_.values = &valuesOf(word, line);
        word_.endsLine = !word.gapAfter;
        word_.goesOn = joinsDropCapital(word.gapAfter);
        word_.hasDropCapital = line.lineBox && !word.gapBefore;
        const bool isRaised = isRaisedNumber(word, line); // that of a footnote may pass for a drop capital
        const bool isDropCapital = word_.hasDropCapital && word.firstChar == word.lastChar && !isRaised;
        word_.baseline = isDropCapital ? placeOf(*word_.values).baseline : baseline;
        use(isRaised ? raised(word_, line) : word_);
    } while (moveToNextWord(line, word));
}

// Leaders stand like words of many dots, on the baseline of the word behind them or of the one before. Lines to write
// on are rulings.
void PrintedWords::useLeader(const PageLine& line, const WhiteMarkup& gap,
                             const std::function<void(const PrintedWord&)>& use) {
    if (!gap.leader[0] || gap.leader[0] == '_') return;
    // The values of the word behind serve if it has a box or if no word came before; otherwise
    // those of the word before.
    WordValues values = gap.word.box.bottom > 0 || !word_.values ? gap.word : *word_.values;
    values.box.left = gap.leaderBox.left;
    values.box.right = gap.leaderBox.right;
    values.confidence = -1;
    const int count = Fa_GapInCharWidths(gap.leaderLeft, gap.leaderRight, true, line.formatFont);
    word_.characters.assign(size_t(count), {gap.leader[0], 0});
    word_.values = &values;
    word_.endsLine = word_.isUnderlined = word_.hasDropCapital = word_.goesOn = false;
    word_.baseline = baselineOfWords(line);
    use(word_);
    // It points to a local variable, so it must be cleared before returning.
    word_.values = nullptr;
}

void PrintedWords::takeCharacters(int first, int last) {
    for (int i = first; i <= last; i++) {
        takeMarkers(i);
        // One code may yield several characters or none. Raised gives shift 1, lowered -1, and
        // both together 0.
        for (const char code : shownForm(block_.chars[size_t(i)].code))
            word_.characters.push_back({uint8_t(code), isRaised_ - isLowered_});
    }
}

// Markers are switches: the same letter turns a state on and off again. Each is used once, as
// nextMarker_ moves past it.
void PrintedWords::takeMarkers(int charIndex) {
    for (; nextMarker_ && nextMarker_->charIndex <= charIndex; nextMarker_ = nextMarker_->next) {
        switch (nextMarker_->letter) {
        case 'B': isLowered_ = !isLowered_; break;
        case 'S': isRaised_ = !isRaised_; break;
        case 'U': isUnderlined_ = !isUnderlined_; break;
        case 'H': word_.characters.push_back({'-', 0}); break; // a word goes on in the next line
        }
    }
}

void PrintedWords::takeFont(int charIndex) {
    // Catches up with all changes up to this character, including those at words that were skipped
    // as empty. Unusable fonts leave the current one in force.
    for (; nextFontChange_ && nextFontChange_->charIndex <= charIndex; nextFontChange_ = nextFontChange_->next)
        if (isUsableFont(nextFontChange_->value)) word_.font = nextFontChange_->value;
    Out_FontTable()[size_t(word_.font)].isUsed = true;
}
