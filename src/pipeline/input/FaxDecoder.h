#pragma once

// Page images in the codings of ITU-T T.4 and T.6.

#include "pipeline/input/ImageKind.h"
#include "pipeline/input/RowReader.h"

// Of one of the fax kinds. Where end-of-line codes allow it, a damaged row is replaced by the one above it, as often as
// mostBadRows.
std::unique_ptr<RowReader> Fax_Begin(int kind, int width, int mostBadRows, bool lowBitFirst);
