#pragma once

// Page images in the codings of ITU-T T.4 and T.6.

#include "pipeline/RowReader.h"

namespace FaxKind {
enum {
    RowsAtBytes = 1, // one-dimensional, every row from a new byte on, no end-of-line codes
    Tagged,          // T.4, an end-of-line code and a bit before each row tell whether it is two-dimensional
    OneDimensional,  // T.4
    OneDimensional2, // the same
    TwoDimensional   // T.6
};
}

// Where end-of-line codes allow it, a damaged row is replaced by the one above it, as often as mostBadRows.
std::unique_ptr<RowReader> Fax_Begin(int kind, int width, int mostBadRows, bool lowBitFirst);
