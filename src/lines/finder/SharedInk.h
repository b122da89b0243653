#pragma once

// Letters that touch those of the next line: their ink belongs to both lines.

#include "lines/finder/InkSetAside.h"

// The rows between which the bodies of a line's letters stand.
struct LetterRows {
    int top, base;
    int height() const { return base - top + 1; }
};
LetterRows letterRowsOf(const FragmentRow&);

// Cuts the fragment at the row, whose ink goes. The pieces stand by left edge.
FragmentRow Ln_SplitFragmentAtRow(ScanFragment*, int row);

// Whether letters of both lines touch in the fragment. A bracket beside them is something else.
bool areJoinedBy(const ScanFragment&, const LetterRows& upper, const LetterRows& lower);

// Cuts such a fragment where it is thinnest between the lines. Others stay whole.
FragmentRow Ln_PartBetweenLines(ScanFragment*, const LetterRows& upper, const LetterRows& lower);
