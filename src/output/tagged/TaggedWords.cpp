/*
 * Turns the characters of a block's lines into tagged text, with records for fonts, confidence and
 * boxes in between. A caller takes the lines in order: startLine, then startWord and
 * Out_WriteWordChars for each word, then endLine. The cursors into font changes and markers move
 * forward only, so character indexes must not go back. The underline is kept twice, as what the
 * markers say and as what the text shows; showUnderline writes a tag just when the shown state has
 * to change.
 */
#include "output/tagged/TaggedWords.h"

#include "engine/Parameters.h"
#include "output/tagged/TaggedRecordText.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"

namespace {

TaggedOptions options{};

// Two switches cancel out: with 'U' at 3 and 7, index 5 gives true and index 7 gives false. The
// markers must be in rising order, as the walk stops at the first one beyond charIndex.
bool isSwitchedAt(const PageMarker* marker, int charIndex) {
    bool isSwitched = false;
    for (; marker && marker->charIndex <= charIndex; marker = marker->next) isSwitched ^= marker->letter == 'U';
    return isSwitched;
}

} // namespace

const TaggedOptions& taggedOptions() { return options; }

void readTaggedOptions() {
    const auto isSet = [](Param param) { return Eng_GetParam(param) != 0; };
    options = {isSet(Param::WriteWithheld),           isSet(Param::WriteConfidence),
               isSet(Param::WriteWordBoxes),          isSet(Param::WriteCharBoxes),
               isSet(Param::HeadlinesStay),           Eng_GetParam(Param::LowestConfidence),
               Eng_GetParam(Param::HighestConfidence)};
}

int leaderCover(const WhiteMarkup& gap) {
    const int width = gap.gapRight - gap.gapLeft;
    // A leader from 120 to 270 in a gap from 100 to 300 covers 150 * 100 / 200 = 75 percent. A gap
    // without width counts as 0, which also avoids a division by zero.
    return width > 0 ? (gap.leaderRight - gap.leaderLeft) * 100 / width : 0;
}

bool isUnderscoreLeader(const WhiteMarkup* gap, int leastCover) {
    return gap && gap->leader[0] == '_' && !gap->leader[1] && leaderCover(*gap) > leastCover;
}

TaggedWords::TaggedWords(const TextBlockRecord& block)
    : block_(block), nextFontChange_(block.fontChanges.first),
      font_(isUsableFont(block.firstFont) ? block.firstFont : 0) {}

void TaggedWords::writeFontAt(int charIndex) {
    // A change to an unusable font is passed over, and the font before it stays in force.
    for (; nextFontChange_ && nextFontChange_->charIndex <= charIndex; nextFontChange_ = nextFontChange_->next)
        if (isUsableFont(nextFontChange_->value)) font_ = nextFontChange_->value;
    if (font_ == readersFont_) return;
    writeRecord(Record::FontChange{font_});
    readersFont_ = font_;
    Out_FontTable()[size_t(font_)].isUsed = true;
}

void TaggedWords::startLine(const PageLine& line, int fontOfRecord) {
    nextMarker_ = line.markers.first;
    // The block's first line ignores the font of its record, so that font cannot suppress the
    // first font record.
    if (fontOfRecord != unset && !isFirstLine_) readersFont_ = fontOfRecord;
    isFirstLine_ = false;
    writeFontAt(line.firstChar);
}

void TaggedWords::startWord(const WordValues& word) {
    isWithheld_ = word.confidence == 0;
    if (word.kind != WordKind::Ordinary) writeRecord(Record::WordKind{word.kind});
}

void TaggedWords::showUnderline(bool show) {
    if (show == showsUnderline_) return;
    writeTag('U');
    showsUnderline_ = show;
}

bool TaggedWords::underlineGoesOnAt(int charIndex) const {
    return isUnderlined_ && !isSwitchedAt(nextMarker_, charIndex);
}

void TaggedWords::takeMarkers(int charIndex) {
    for (; nextMarker_ && nextMarker_->charIndex <= charIndex; nextMarker_ = nextMarker_->next) {
        if (nextMarker_->letter == 'U')
            isUnderlined_ = !isUnderlined_;
        else
            writeMarker(*nextMarker_);
    }
}

// An underscore, and a sign that begins a word, carry no underline.
bool TaggedWords::isShownByItself(const LineWord& word, int charIndex, bool inTable) const {
    const uint8_t code = block_.chars[size_t(charIndex)].code;
    if (code == '_') return true;
    // Outside tables a sign at the start of a word loses the underline, unless an underscore
    // leader covers at least 50 percent of the gap before it.
    const bool beginsText = charIndex == word.firstChar && !inTable && !isUnderscoreLeader(word.gapBefore, 49);
    return beginsText && Lang_CharHasFlags(code, Char::Sign);
}

void TaggedWords::writeCharacter(const PageChar& character) const {
    // Without the option, each character of a withheld word becomes the same 'E' tag as an unread
    // one, and its confidence is left out.
    const bool isHidden = isWithheld_ && !options.withheldWords;
    const bool isRead = character.code != CharCode::NotRead && !isHidden;
    if (isRead && options.confidence && character.confidence >= options.lowestConfidence &&
        character.confidence <= options.highestConfidence)
        writeRecord(Record::Confidence{character.confidence});
    // Readers drop what has no box, so unread characters have theirs too.
    if (options.characterBoxes) writeRecord(Record::CharacterBox{character.box});
    if (isRead)
        writeCode(character.code);
    else
        writeTag('E');
}

void TaggedWords::writeValues(const WordValues& values) {
    if (options.withheldWords) writeRecord(Record::WordConfidence{values.confidence});
    if (options.wordBoxes && values.confidence <= options.highestConfidence)
        writeRecord(Record::WordBox{values.box, values.baseline, false});
}

void TaggedWords::Out_WriteWordChars(const LineWord& word, bool inTable) {
    for (int i = word.firstChar; i <= word.lastChar; i++) {
        writeFontAt(i);
        takeMarkers(i);
        showUnderline(isUnderlined_ && !isShownByItself(word, i, inTable));
        writeCharacter(block_.chars[size_t(i)]);
    }
    isWithheld_ = false;
}

// The next line begins underlined.
bool TaggedWords::Out_UnderlineCarriesOver(const PageLine& line) const {
    const PageLine* next = Fa_NextTextLine(&line);
    // A switch at the next line's first character inverts the state: off now with 'U' there gives
    // true, on now with 'U' there gives false.
    return next && isUnderlined_ != isSwitchedAt(next->markers.first, next->firstChar);
}

void TaggedWords::endLine(const PageLine& line, bool goesOn) {
    for (; nextMarker_; nextMarker_ = nextMarker_->next) {
        if (nextMarker_->letter == 'U') {
            isUnderlined_ = !isUnderlined_;
            continue;
        }
        // Ends an underline that a marker behind the last word has switched off, but never starts
        // one for a marker alone.
        showUnderline(isUnderlined_ && showsUnderline_);
        writeMarker(*nextMarker_);
    }
    if (!goesOn || !Out_UnderlineCarriesOver(line)) showUnderline(false);
}
