#pragma once

// Finds the width above which a gap between letters is a space between words.

#include "lines/TextLine.h"
#include "lines/ValueCounts.h"

struct GapMeasures {
    const ValueCounts& gaps;
    int xDpi, yDpi;
    int leastSpace;   // no space is narrower
    bool manySpecks;  // the line is full of pieces below letter size
    bool boldStrokes; // strokes take a large part of the letters' width
};

// Sets the gap values of the metrics, whose letter sizes and pitch class must be known.
void measureSpaces(const GapMeasures&, LineMetrics&);
