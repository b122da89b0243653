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

TextInColumn textIn(const TabEntry& column, const PageLine&);

// Text in several columns with nothing but ordinary blanks between its words
bool isRunningText(const PageLine&, const TabSet&);
