#pragma once

// Tells tables from labelled paragraphs and from lines whose gaps stand above each other by chance.

#include "format/FormatRecords.h"

// Ends sets that are none. The lines of those that stay are marked NotText.
void Fa_VerifyTabSets(TabSetArray&);

void dissolve(TabSetArray&, size_t index); // the lines of that set become text again
