#pragma once

// Of all ways to cut a block into paragraphs, the one whose paragraphs are most alike.

#include "format/FormatRecords.h"

// Each entry of the block keeps the reference that was chosen; entries without one go.
void Fa_ChooseSegmentation(TextBlockRecord&);

// Paragraphs take the kept description that equals theirs, or theirs is kept.
void Fa_ShareParagraphStyles(TextBlockRecord&);
