#pragma once

// Cuts the text lines of a block into paragraphs.

#include "format/FormatRecords.h"

void AnalyseBlockFormat(TextBlockRecord&);

void Fa_AdvancePpdRef(PpdRef&); // to the next line, whose measures its description takes
void VoteBlockRules(PpdRef&);   // whether the paragraph ends behind its line
