#pragma once

// Headings and verse that are set centred.

#include "format/FormatRecords.h"

// Takes centred lines out of the paragraphs around them: each is one of its own.
void Fa_CentredLinesPass(TextBlockRecord&);

// How the text of a table's cell stands in it
void Fa_BlockAlignment(TextBlockRecord&);

bool Fa_IsCentredRef(const PpdRef&);
