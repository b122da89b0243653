/*
 * Walks a line word by word and writes the gap in front of each word, then the word. The kind of a
 * gap is settled first: a step to a table column, the tab behind a label, or plain white. Each
 * kind adjusts the underline kept in the shared TaggedWords and then ends in writeGapRecord, which
 * writes blanks, cells or a tab tag for formatted text and measured records otherwise. The
 * TaggedPage carries the wish to skip a gap from one line to the next, while the last column and
 * the owed blanks last for one line.
 */
#include "output/tagged/TaggedGaps.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "output/OutputText.h"
#include "output/tagged/TaggedRecordText.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <string>
#include <utility>

namespace {

constexpr int halfCovered = 50; // percent

// A zero byte is left out, so a leader of '.' and zero gives one character and one of '.' and ' '
// gives two.
std::string leaderText(const WhiteMarkup& gap) {
    std::string text;
    for (const uint8_t character : {gap.leader[0], gap.leader[1]})
        if (character) text += char(character);
    return text;
}

// Measured with the font at the gap's own position; a gap of 300 character widths is given as 255.
int widthInCharacters(const WhiteMarkup& gap) {
    constexpr int most = 255; // readers keep eight bits
    const int font = Out_FontAtPosition(*gap.line, gap.charIndex);
    return std::min(Fa_GapInCharWidths(gap.gapLeft, gap.gapRight, true, font), most);
}

void putTimes(int count, std::string_view text) {
    for (; count > 0; count--)
        for (const char c : text) Out_PutChar(uint8_t(c));
}

} // namespace

TaggedGaps::TaggedGaps(TaggedPage& page, TaggedWords& words, PageLine& line, const TabSet* set, bool hasLabel)
    : page_(page), words_(words), line_(line), set_(set), hasLabel_(hasLabel) {}

// The gap goes out before its word, since startWord and the underline changes made there have to
// hold when the word's characters are written.
void TaggedGaps::Out_WriteLineWords(int firstColumn) {
    bool afterBox = line_.lineBox;
    if (set_) writeFirstCell(firstColumn);
    LineWord word = firstWordOf(line_);
    do {
        if (word.gapBefore) writeGapBefore(word);
        // This has to come before the word is written, because it may cut the leader's dots off
        // the word's end.
        if (set_ && page_.isFormatted) moveLeaderToGap(word);
        // A continuation is written in place of the word by a nested writer. That one has its own
        // last column and owed blanks but shares the page and word state, so the fonts of this
        // line are handed on first.
        if (PageLine* part = Fa_TakeContinuation(line_, word.gapBefore)) {
            part->formatFont = line_.formatFont;
            part->largestFont = line_.largestFont;
            TaggedGaps(page_, words_, *part, set_, hasLabel_).Out_WriteLineWords(firstColumn);
        } else if (word.firstChar <= word.lastChar) {
            words_.writeFontAt(word.firstChar);
            // The first word has no gap before it, so its values come from the line itself.
            words_.writeValues(word.gapBefore ? word.gapBefore->word : line_.firstWord);
            words_.Out_WriteWordChars(word, set_);
        }
        if (afterBox) writeTag('J');
        afterBox = false;
    } while (moveToNextWord(line_, word));
}

// A first word that stands at no column belongs to the left column before it.
void TaggedGaps::writeFirstCell(int column) {
    // Steps are counted from here; -1 for no column counts as column 0.
    lastColumn_ = std::max(column, 0);
    if (!page_.isFormatted) return;
    if (column < 0) {
        SpanCursor cursor{};
        const auto holdsText = [&](const TabEntry& entry) {
            Fa_LineSpanCursor(entry, line_, cursor);
            return !isEmpty(cursor);
        };
        // Takes the first column with text on this line, then goes left to a left-aligned one.
        // With text first in column 2 and columns 1 and 2 right-aligned, the cell starts at column
        // 0. A line without text in any column also starts at 0.
        const auto first = std::ranges::find_if(set_->entries, holdsText);
        column = first == set_->entries.end() ? 0 : int(first - set_->entries.begin());
        while (column > 0 && set_->entries[size_t(column)].alignment != TabAlignment::Left) column--;
    }
    Out_WriteTabCell(*set_, line_, nullptr, column, pad_);
}

void TaggedGaps::writeGapBefore(const LineWord& word) {
    const WhiteMarkup& gap = *word.gapBefore;
    // The table is asked first, so a reference gap that leads to a column is written as a step to
    // that column.
    if (const int column = Fa_NextTabStop(&gap, line_, set_); column >= 0)
        Out_WriteTabGap(gap, column);
    else if (hasLabel_ && &gap == line_.referenceGap)
        Out_WriteReferenceGap(gap);
    else
        Out_WriteGap(gap, {false, 0});
    words_.startWord(gap.word);
}

// An underline does not run through white, but a leader takes its place in it.
void TaggedGaps::Out_WriteGap(const WhiteMarkup& gap, TabGap tab) {
    // Whether the underline is shown again after the gap depends on the character behind it, so
    // this is settled before the underline is hidden.
    const bool goesOn = words_.showsUnderline() && words_.underlineGoesOnAt(gap.charIndex);
    const bool hidesUnderline = !gap.leader[0] || (!goesOn && !isUnderscoreLeader(&gap, halfCovered));
    if (hidesUnderline) words_.showUnderline(false);
    writeGapRecord(gap, tab);
    if (hidesUnderline) words_.showUnderline(goesOn);
}

// Underscores that fill a tab are its underline, which ends with the next character.
void TaggedGaps::Out_WriteTabGap(const WhiteMarkup& gap, int column) {
    // An underline that is present but hidden must stay hidden, so such a tab takes the ordinary
    // way through Out_WriteGap.
    const bool isHidden = words_.isUnderlined() && !words_.showsUnderline();
    if (!isUnderscoreLeader(&gap, halfCovered) || isHidden) return Out_WriteGap(gap, {true, column});
    words_.showUnderline(true);
    writeGapRecord(gap, {true, column});
}

// Behind a label it ends with them.
void TaggedGaps::Out_WriteReferenceGap(const WhiteMarkup& gap) {
    const bool wasShown = words_.showsUnderline();
    Out_WriteTabGap(gap, 0);
    if (!wasShown) words_.showUnderline(false);
}

void TaggedGaps::writeGapRecord(const WhiteMarkup& gap, TabGap tab) {
    // A gap with a leader is written in spite of the wish to skip and leaves that wish standing
    // for a later gap. In formatted text a skipped tab uses up the wish but is still written.
    const bool isSkipped = page_.skipsNextGap && !gap.leader[0];
    if (isSkipped) page_.skipsNextGap = false;
    if (page_.isFormatted) {
        if (tab.isTab && set_)
            Out_WriteTabCell(*set_, line_, &gap, tab.column, pad_);
        else if (tab.isTab)
            writeTag('T');
        else if (!isSkipped)
            writeBlanks(gap);
        return;
    }
    if (isSkipped) return;
    const int left = line_.block->originX + gap.gapLeft, width = gap.gapRight - gap.gapLeft;
    // The exchange also remembers the new column: from column 1 to column 3 the step is 2, and the
    // next tab counts from 3. A step of zero leaves the field out of the record.
    const int step = tab.isTab ? tab.column - std::exchange(lastColumn_, tab.column) : 0;
    std::optional<int> characters, columnsOn;
    if (tab.isTab) characters = widthInCharacters(gap);
    if (step) columnsOn = step;
    if (gap.leader[0])
        writeRecord(Record::TabLeader{leaderText(gap), left, width, characters, columnsOn});
    else
        writeRecord(Record::Space{left, width, gap.sequence, characters, columnsOn});
}

void TaggedGaps::writeBlanks(const WhiteMarkup& gap) const {
    if (!gap.leader[0]) return putTimes(1, " ");
    // A leader that covers half the gap or less, or a gap of at most two characters, becomes
    // blanks. A leader of two characters is repeated for half the width, so a width of 7 gives
    // three pairs.
    const int width = widthInCharacters(gap);
    if (width <= 2 || leaderCover(gap) <= halfCovered)
        putTimes(width, " ");
    else if (gap.leader[1])
        putTimes(width / 2, leaderText(gap));
    else
        putTimes(width, gap.leader[0] == '_' && !words_.showsUnderline() ? "_" : " ");
}

// The dots at the end of a word in front of a column are the column's leader; a single one ends the word. The page text
// keeps its own gap.
void TaggedGaps::moveLeaderToGap(LineWord& word) {
    const int column = word.gapAfter ? Fa_NextTabStop(word.gapAfter, line_, set_) : -1;
    if (column < 0) return;
    const TabEntry& entry = set_->entries[size_t(column)];
    if (!entry.leader[0]) return;
    const auto isLeader = [&](uint8_t code) { return code == entry.leader[0] || (code && code == entry.leader[1]); };
    // For "Total...." at 0 to 8 this stops at 4 and the word is cut there; for "etc." only one
    // character was passed, so the dot stays. A word of nothing but dots ends up with its last
    // character before its first and is then not written.
    int last = word.lastChar;
    while (last >= word.firstChar && isLeader(Fa_CharAt(line_, last))) last--;
    if (word.lastChar - last > 1) word.lastChar = last;
    // A deque keeps its elements in place when it grows, so word.gapAfter and pointers to earlier
    // copies stay valid. They last as long as this writer.
    WhiteMarkup& gap = gapsWithLeaders_.emplace_back(*word.gapAfter);
    std::ranges::copy(entry.leader, gap.leader);
    word.gapAfter = &gap;
}
