/*
 * Measures what a line has in each column and tells running text from rows by the width and kind
 * of its gaps. The other tests build on two things: textIn, which assigns words to columns, and
 * mayPartColumns, which exempts gaps that can divide columns even when narrow.
 */
#include "format/tables/TabSetLines.h"

#include "format/CharacterWidths.h"

#include <algorithm>

TextInColumn textIn(const TabEntry& column, const PageLine& line) {
    TextInColumn text{};
    LineWord word = firstWordOf(line);
    do {
        const bool isEmpty = word.lastChar < word.firstChar; // in front of a leader that begins the line
        // Touching an edge is no overlap, but a word that crosses a boundary counts in both
        // columns. The continue still runs the loop's condition and so moves to the next word.
        // Without a match all fields stay 0.
        if (isEmpty || word.left >= column.right || word.right <= column.left) continue;
        if (!text.words++) text.firstChar = word.firstChar;
        text.lastChar = word.lastChar;
        text.right = word.right;
    } while (moveToNextWord(line, word));
    return text;
}

namespace {

int widthInQuarters(const WhiteMarkup& gap) { return Fa_ScaleToUnit(gap.gapRight - gap.gapLeft, gap.line->formatFont); }

// Numbers, leaders and what stands at a ruling may be close to the next column.
bool mayPartColumns(const WhiteMarkup& gap) {
    return gap.leader[0] || gap.gapFlags & GapFlag::Ruled ||
           (gap.gapFlags & GapFlag::NumberBefore && gap.gapFlags & GapFlag::NumberAfter);
}

// Justified lines have wide gaps, all alike.
bool isJustified(const PageLine& line) {
    constexpr int fewGaps = 4, widestBlank = 16; // quarters of a character
    int count = 0, narrowest = widestBlank, widest = 0;
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) {
        if (mayPartColumns(*gap)) return false;
        count++;
        narrowest = std::min(narrowest, widthInQuarters(*gap));
        widest = std::max(widest, widthInQuarters(*gap));
    }
    // The widest gap may be one and a half times the narrowest: 8 and 12 quarters pass, 8 and 13
    // do not.
    return count >= fewGaps && widest < widestBlank && 2 * widest <= 3 * narrowest;
}

} // namespace

bool isBlank(const WhiteMarkup& gap) {
    constexpr int widest = 7; // quarters of a character
    return !mayPartColumns(gap) && widthInQuarters(gap) < widest;
}

int columnsWithText(const PageLine& line, const TabSet& set) {
    return int(std::ranges::count_if(set.entries, [&](const TabEntry& column) { return textIn(column, line).words; }));
}

bool isRunningText(const PageLine& line, const TabSet& set) {
    constexpr int fewGaps = 5;
    int count = 0;
    const WhiteMarkup* gap = line.markup.first;
    for (; gap && isBlank(*gap); gap = gap->next) count++;
    // The count stops at the first gap that is no blank. A justified line goes on with the blanks
    // found so far, and may still qualify by having text in two columns.
    if (gap && !isJustified(line)) return false;
    const bool isLong = count >= fewGaps && 2 * (line.right - line.left) > set.right - set.left;
    return isLong || columnsWithText(line, set) > 1;
}
