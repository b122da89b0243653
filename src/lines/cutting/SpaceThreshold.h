#pragma once

// Finds the width above which a gap between letters is a space between words.

#include "text/TextLine.h"
#include "text/ValueCounts.h"

// Sets the gap values of the metrics, whose letter sizes and pitch class must be known.
void measureSpaces(const ValueCounts& gaps, LineMetrics&);
