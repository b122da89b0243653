/*
 * Turns the characters of a block's lines into HTML text with inline elements. A caller names the
 * font around the text with start, announces each line, writes its words and gaps, ends the line
 * and calls finish. On the way, font changes and markers up to each character update style_, and
 * put opens or closes elements where that differs from what is shown. White is only remembered
 * until the next character, so it can be replaced, moved to another block or dropped at the end of
 * an element.
 */
#include "output/html/HtmlWords.h"

#include "engine/Parameters.h"
#include "format/CharacterWidths.h"
#include "output/OutputDocument.h"
#include "output/WordPlaces.h"
#include "output/html/HtmlText.h"
#include "output/plain/TextCells.h"
#include "output/plain/TextCharacters.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <utility>

namespace {

constexpr char16_t emSpace = 0x2003; // as wide as two characters

std::string nameOf(const std::string& element) { return element.substr(0, element.find(' ')); }

}

const WhiteMarkup* dotsAtEnd(const PageLine& line) {
    const WhiteMarkup* gap = line.markup.last;
    return gap && gap->leader[0] == '.' && gap->charIndex > line.lastChar ? gap : nullptr;
}

HtmlWords::HtmlWords(const TextBlockRecord& block, const HtmlStyles& styles) : block_(block), styles_(styles) {
    startFonts();
}

void HtmlWords::startFonts() {
    nextFontChange_ = block_.fontChanges.first;
    style_.font = isUsableFont(block_.firstFont) ? block_.firstFont : 0;
}

void HtmlWords::start(int font) {
    font_ = font;
    // With no font shown, the next character differs from it and has its elements worked out
    // against the new font_.
    shown_ = {.font = noFont};
}

void HtmlWords::finish() {
    closeElements();
    white_.clear();
}

void HtmlWords::breakOff() {
    finish();
    if (Out_Document().html.hasSeams) putMarkup(HtmlSeam::end);
    if (endsInsideWord_) putMarkup("-");
}

void HtmlWords::startLabel(const WhiteMarkup& end, const std::string& style) {
    // Open elements are closed and the white is written first, so that neither ends up inside the
    // label's span.
    closeElements();
    putWhite();
    start(font_);
    putMarkup("<span" + attribute("style", "display:inline-block;text-indent:0;white-space:pre;" + style) + '>');
    endOfLabel_ = &end;
    behindLabel_ = " </span>";
}

void HtmlWords::startLabelCell(const WhiteMarkup& end, const std::string& attributesOfNext) {
    endOfLabel_ = &end;
    behindLabel_ = "</td><td" + attributesOfNext + '>';
}

void HtmlWords::endLabel() {
    finish();
    putMarkup(behindLabel_);
    start(font_);
    endOfLabel_ = nullptr;
}

void HtmlWords::goOnIn(HtmlWords& other) {
    closeElements();
    other.start(font_);
    // The white moves along, so that the blank between the last word here and the first one there
    // is kept.
    other.white_ = std::exchange(white_, {});
}

void HtmlWords::closeElements() {
    // Innermost first, since open_ holds the outermost element at its front.
    for (; !open_.empty(); open_.pop_back()) putMarkup("</" + nameOf(open_.back()) + '>');
}

void HtmlWords::startLine(const PageLine& line, const PageLine* next) {
    hyphen_ = lineEndHyphen(line, next);
    line_ = &line;
    nextMarker_ = line.markers.first;
    // Underlining and shift begin anew with each line, while the font runs on from the line
    // before.
    style_.isUnderlined = false;
    style_.shift = 0;
    endsInsideWord_ = false;
    cellGap_ = leastCellGap(line);
}

void HtmlWords::startLineOfCell(const PageLine& line, int firstChar) {
    // Cells do not come in the order of the block's characters, and the walk through font changes
    // only goes forward. So it begins again at the block's start and catches up to the cell's
    // first character.
    startFonts();
    startLine(line);
    takeChanges(firstChar);
}

void HtmlWords::takeChanges(int charIndex) {
    // A change counts from its own character on: markers 'U' at 5 and 9 underline characters 5 to
    // 8. An unusable font is passed over and the one before stays.
    for (; nextFontChange_ && nextFontChange_->charIndex <= charIndex; nextFontChange_ = nextFontChange_->next)
        if (isUsableFont(nextFontChange_->value)) style_.font = nextFontChange_->value;
    for (; nextMarker_ && nextMarker_->charIndex <= charIndex; nextMarker_ = nextMarker_->next) {
        switch (nextMarker_->letter) {
        case 'U': style_.isUnderlined = !style_.isUnderlined; break;
        case 'S': style_.shift = style_.shift > 0 ? 0 : 1; break;
        case 'B': style_.shift = style_.shift < 0 ? 0 : -1; break;
        case 'H': endsInsideWord_ = true; break;
        }
    }
}

void HtmlWords::putWhite() {
    for (const char16_t white : white_) putCharacter(white);
    white_.clear();
}

void HtmlWords::showStyle() {
    if (style_ == shown_) return;
    std::vector<std::string> wanted = styles_.elementsOf(style_.font, font_);
    if (style_.isUnderlined) wanted.push_back("u");
    if (style_.shift) wanted.push_back(style_.shift > 0 ? "sup" : "sub");
    shown_ = style_;
    if (wanted == open_) return;
    // White goes between the old end tags and the new start tags, so a blank behind an underlined
    // word is not underlined.
    closeElements();
    putWhite();
    for (const std::string& element : wanted) putMarkup('<' + element + '>');
    open_ = wanted;
}

void HtmlWords::put(char16_t character) {
    showStyle();
    putWhite();
    putCharacter(character);
}

void HtmlWords::writeWord(const LineWord& word) {
    const char* sign = Eng_GetParamText(Param::UnreadSign);
    const bool isRaised = isRaisedNumber(word, *line_);
    for (int i = word.firstChar; i <= word.lastChar; i++) {
        takeChanges(i);
        // Set again for each character, because a marker taken just before may have changed the
        // shift.
        if (isRaised) style_.shift = 1;
        const uint8_t code = block_.chars[size_t(i)].code;
        // The hyphen is held back here and only noted; endLine writes it after all if the text
        // does not go on in this element.
        if (i == line_->lastChar && code == '-' && hyphen_ == LineEndHyphen::Vanishes) {
            endsInsideWord_ = true;
            break;
        }
        const bool isRead = code != CharCode::NotRead && !valuesOf(word, *line_).isWithheld();
        put(Txt_CodePageToUnicode(isRead ? code : uint8_t(sign ? *sign : '~'), block_.codePage));
    }
    if (isRaised) style_.shift = 0;
}

void HtmlWords::writeAllWords(const WhiteMarkup* end) {
    LineWord word = firstWordOf(*line_);
    do {
        if (end && word.gapBefore == end) return;
        if (word.gapBefore) writeGap(*word.gapBefore);
        writeWord(word);
    } while (moveToNextWord(*line_, word));
}

void HtmlWords::writeTypedWords(const Listing& listing) {
    hyphen_ = LineEndHyphen::None; // lines stay as they are
    LineWord word = firstWordOf(*line_);
    int column = 0;
    for (const int place : listing.placesOf(*line_)) {
        // Blanks fill up to the word's place: after a word of 4 characters at 0, one at 10 gets 6.
        // A place must not lie before the end of the previous word, as the difference becomes a
        // size.
        white_.assign(size_t(place - column), u' ');
        writeWord(word);
        column = place + word.lastChar - word.firstChar + 1;
        moveToNextWord(*line_, word);
    }
}

void HtmlWords::writeGap(const WhiteMarkup& gap) {
    if (&gap == endOfLabel_) return endLabel();
    if (joinsDropCapital(&gap)) return;
    constexpr int most = 100;
    const int width = std::min(Fa_GapInCharWidths(gap.gapLeft, gap.gapRight, true, line_->formatFont), most);
    const bool endsSentence = Lang_CharHasFlags(Fa_CharAt(*line_, gap.charIndex - 1), Char::EndsSentence);
    // White behind a sentence must be twice as wide to count as a gap. A wide gap of 10 characters
    // becomes 5 em spaces and a blank, any other a single blank.
    const bool isWide = gap.gapRight - gap.gapLeft >= (endsSentence ? 2 * cellGap_ : cellGap_);
    white_ = isWide ? std::u16string(size_t(width) / 2, emSpace) + u' ' : u" ";
    if (!gap.leader[0]) return;
    white_ = u" ";
    const char16_t leader = Txt_CodePageToUnicode(uint8_t(gap.leader[0]), block_.codePage);
    // Leaders are written without underlining, which comes back for the text behind them.
    const bool isUnderlined = std::exchange(style_.isUnderlined, false);
    for (int count = width; count > 0; count--) put(leader);
    style_.isUnderlined = isUnderlined;
    white_ = u" ";
}

void HtmlWords::endLine(bool goesOn) {
    takeChanges(line_->lastChar + 1);
    // "Haupt-" before "stadt" loses its hyphen and its blank if the line goes on. At the end of
    // the element the hyphen is written, or the word would look whole.
    if (endsInsideWord_ && (!goesOn || hyphen_ != LineEndHyphen::Vanishes)) put(u'-');
    white_ = hyphen_ == LineEndHyphen::Vanishes || hyphen_ == LineEndHyphen::Stays ? u"" : u" ";
}
