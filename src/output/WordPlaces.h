#pragma once

// Where words stand on the page, for documents that set each at its own place.

#include "format/LineWalkers.h"

Box pixelsOf(const WordValues&); // the word's box on the page image

// In points from the upper left corner of the page, down and to the right.
struct PaperPlace {
    double left, right, baseline;
};
PaperPlace placeOf(const WordValues&);

// In points from the top of the page. The line's own is taken at the edge of its block, where few words or a raised
// mark easily lead it astray.
double baselineOfWords(const PageLine&);
double baselineBehind(const WhiteMarkup& wide); // there the line may go on higher or lower, as in a letterhead

// As the number of a footnote, which is a word of its own and has no marker that raises it.
bool isRaisedNumber(const LineWord&, const PageLine&);

// It lies on the baseline between words, so that the text shows it as a leader.
bool isPartOfLine(const PageRuling&);
