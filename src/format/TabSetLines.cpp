/*
 * Gathers the words of a line that overlap a column, and tells from them whether ordinary text
 * crosses several columns of a set.
 */
#include "format/TabSetLines.h"

#include <algorithm>

TextInColumn textIn(const TabEntry& column, const PageLine& line) {
    TextInColumn text{};
    LineWord word = firstWordOf(line);
    do {
        // In a do loop, continue goes to the condition, so a skipped word still moves on to the
        // next.
        if (word.left >= column.right || word.right <= column.left) continue;
        if (!text.words++) text.firstChar = word.firstChar;
        text.lastChar = word.lastChar;
        text.right = word.right;
    } while (moveToNextWord(line, word));
    return text;
}

bool isRunningText(const PageLine& line, const TabSet& set) {
    const auto holdsText = [&line](const TabEntry& column) { return textIn(column, line).words > 0; };
    return !line.attachedItems && std::ranges::count_if(set.entries, holdsText) > 1;
}
