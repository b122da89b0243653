#pragma once

// The lines of a tab set, and what stands in its columns.

#include "format/FormatRecords.h"
#include "format/LineWalkers.h"

template<class Visit> void forLinesOf(const TabSet& set, Visit visit) {
    for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        visit(*line);
}

struct TextInColumn {
    int words, firstChar, lastChar, right;
};

inline TextInColumn textIn(const TabEntry& column, const PageLine& line) {
    TextInColumn text{};
    LineWord word = firstWordOf(line);
    do {
        if (word.left >= column.right || word.right <= column.left) continue;
        if (!text.words++) text.firstChar = word.firstChar;
        text.lastChar = word.lastChar;
        text.right = word.right;
    } while (moveToNextWord(line, word));
    return text;
}
