#pragma once

// Which part of a line stands inside a span: a column, or the block itself.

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
