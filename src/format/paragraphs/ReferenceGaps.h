#pragma once

// The gap behind a label: "1.", a bullet, or what else stands before the text of a paragraph that hangs.

#include "format/FormatRecords.h"

// Finds them in the first lines of the block's paragraphs, whose descriptions take where the text behind them begins.
void Fa_SampleReferenceGaps(TextBlockRecord&);

// Of the first line of a paragraph that ends with the reference. Null: there is none.
WhiteMarkup* Fa_FindReferenceGap(const PageLine&, const PpdRef&);
