#pragma once

// How the text of several lines is aligned inside a span.

#include "format/FormatRecords.h"

struct DecimalPlace {
    int position;
    bool isNumeric, isPositioned; // a separator was found inside the text
};
DecimalPlace Fa_DecimalPosition(const SpanCursor&);

// These look at the lines from the first to the one of that index, as far as they have text in the span. The first four
// need their span cursors.
bool Fa_LinesReachBlockEnd(PageLine& first, int lastIndex);
bool Fa_TestCentred(PageLine& first, TabEntry&, int lastIndex);
bool Fa_TestDecimal(TabEntry&, PageLine& first, int lastIndex);
int Fa_AlignmentScore(PageLine& first, int lastIndex); // 0 best, 100 worst
void Fa_ScoreAlignment(TabEntry&, PageLine& first, int alignment, int lastIndex);
void Fa_ChooseAlignment(TabEntry&, PageLine& first, int lastIndex);
