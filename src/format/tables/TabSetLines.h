#pragma once

// The lines of a tab set, and what stands in its columns.

#include "format/FormatRecords.h"
#include "format/LineWalkers.h"

inline bool isInTable(const PageLine& line) { return line.formatFlags & FormatFlag::NotText; }

struct TextInColumn {
    int words, firstChar, lastChar, right;
};

TextInColumn textIn(const TabEntry& column, const PageLine&);

int columnsWithText(const PageLine&, const TabSet&);

// A gap as between words of a sentence; numbers may stand that close in two columns.
bool isBlank(const WhiteMarkup&);
// Nothing but blanks between the words of a long line, or of one that holds text in several columns
bool isRunningText(const PageLine&, const TabSet&);
