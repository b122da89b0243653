#pragma once

// Reference lines as a single chunk shows them.

#include "classify/referencelines/ReferenceLines.h"

// « and » hang at other heights in each typeface: they tell no line.
bool hangsFreely(const Guess&);

// From the heights that its readings agree on. Null: no reading that stands on the line.
Estimate* Est_FromChunk(const SChunk&);
// From a box whose content is unknown: its top as that of capitals, its bottom as a descent.
Estimate* Est_FromBox(const Box&);
