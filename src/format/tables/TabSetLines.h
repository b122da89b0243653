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

int columnsWithText(const PageLine&, const TabSet&);

// A gap as between words of a sentence; numbers may stand that close in two columns.
bool isBlank(const WhiteMarkup&);
// Nothing but blanks between the words of a long line, or of one that holds text in several columns
bool isRunningText(const PageLine&, const TabSet&);
