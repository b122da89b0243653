#pragma once

// The runs of ink, or of blank pixels, in one row.

#include "imaging/runs/RunList.h"

#include <cstdint>
#include <vector>

// The runs of one row, left to right, no two of them touching.
using RowRuns = std::vector<ColumnSpan>;

// Appends the runs of ink between the two columns (inclusive, inside the row), cut at both, each moved by offset.
void Ip_AllRuns2(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs);
// The same for blank pixels.
void appendBlankRuns(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs);
