#pragma once

// How much of the white in the lines of a tab set parts its columns.

#include "format/FormatRecords.h"

#include <cstdint>

struct TabSetWhite {
    int64_t score; // in percent of all its white, more when numbers stand at both sides
    int mostLines; // that one boundary parts
};
TabSetWhite Fa_TabSetWhiteScore(const TabSet&);
int Fa_CountBoundaryWhite(const TabSet&); // boundaries at which a line has white, of all lines
