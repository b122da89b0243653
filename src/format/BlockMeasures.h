#pragma once

// What the paragraphs of a block have in common.

#include "format/FormatRecords.h"

namespace AlignClass {
enum { OneRightEdge = 1, Ragged, Centred, SingleLines };
}

// Sets the block's alignClass, and its usual margins and line distance. Its paragraphs must be there.
void measureParagraphs(TextBlockRecord&);
