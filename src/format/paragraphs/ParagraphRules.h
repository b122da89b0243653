#pragma once

// What speaks for an end of the paragraph behind the line of a reference: 0 nothing, 100 all, now and then more.

#include "format/FormatRecords.h"

int Fa_RuleSentenceEnd(const PpdRef&);
int Fa_RuleShortLine(const PpdRef&);
int Fa_RuleNextWordFits(const PpdRef&);
int Fa_RuleLastLineShort(const PpdRef&);
int Fa_RuleFirstLineOffCentre(const PpdRef&);
