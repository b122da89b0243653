#pragma once

// How the text of lines stands inside a span: a column, or the block itself.

#include "format/FormatRecords.h"

// From the smallest left edge of a block's lines to the largest right edge, as its lines count positions.
struct LineExtent {
    int left, right;
};
LineExtent lineExtent(const TextBlockRecord&);

void Fa_LineSpanCursor(const TabEntry& span, PageLine&, SpanCursor&);
inline bool isEmpty(const SpanCursor& cursor) { return cursor.first > cursor.last; }

// The first column at which the word behind the gap starts, or without a gap the line's first word. -1: none.
int Fa_NextTabStop(const WhiteMarkup*, PageLine&, const TabSet*);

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

enum class LinePosition { None, Centred, Left, Right };
// None: the span is narrow, or one margin has less than that percentage of it.
LinePosition Fa_LinePositionInSpan(const PageLine&, int left, int right, int leastMargin);
bool Fa_IsCentredLine(const PageLine&); // in its block

// a - b when that is more than a quarter of the line's height, or three quarters of a character; else 0.
int Fa_SpacingDeviation(int a, int b, bool isVertical, const PageLine&);

// The vote for an end of the paragraph, of its own mode or else of that one.
int Fa_ParagraphEdge(const PpdRef&, int otherwiseMode);

// Polls the host. Once it was told 100 times, the phase counts as complete and it is left alone.
void pollInAnalysis();
void restartPolls();
