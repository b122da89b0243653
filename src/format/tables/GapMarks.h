#pragma once

// What each gap between words says of its line: a number beside it, a label before it, wide enough for a tab.

#include "format/tables/GapColumns.h"

void Fa_MarkGapsAndColumns(TextBlockRecord&);
void Fa_MarkGaps(TextBlockRecord&);
void Fa_MarkGapColumns(TextBlockRecord&);

struct GapAtColumn {
    WhiteMarkup* gap; // that covers the column; null: none
    bool passedLabel; // a gap behind a label stands left of it
};
GapAtColumn Fa_GapAtColumn(const GapColumn&, const PageLine&);

// Whether white of so many quarters may part columns. Typed words may have a blank below each other by chance, but two
// numbers with one between them are two cells.
bool mayPartColumns(int width, uint32_t gapFlags, int font);
