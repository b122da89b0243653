#pragma once

// Where a line stands between margins and beside others.

#include "format/FormatRecords.h"

enum class LinePosition { None, Centred, Left, Right };
// None: the span is narrow, or one margin has less than that percentage of it.
LinePosition Fa_LinePositionInSpan(const PageLine&, int left, int right, int leastMargin);
bool Fa_IsCentredLine(const PageLine&); // in its block

// a - b when that is more than a quarter of the line's height, or three quarters of a character; else 0.
int Fa_SpacingDeviation(int a, int b, bool isVertical, const PageLine&);

// The vote for an end of the paragraph, of its own mode or else of that one.
int Fa_ParagraphEdge(const PpdRef&, int otherwiseMode);
