#pragma once

// Paragraphs with a label in front that were taken for something else.

#include "format/FormatRecords.h"

// Tables of two columns whose lines are like labelled paragraphs found before become such paragraphs, and paragraphs
// that go on with a list get their label. The block's paragraphs must have their kept descriptions.
void Fa_CheckTabSets(TextBlockRecord&);
