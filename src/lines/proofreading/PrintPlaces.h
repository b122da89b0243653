#pragma once

// Where print may stand in a zone, by nothing but how its ink lies in rows and columns.

#include "imaging/rects/Box.h"
#include "lines/proofreading/ZoneInk.h"

#include <vector>

// Rows with ink between rows with hardly any, from the top down. They are as wide as the area.
std::vector<Box> bandsIn(const ZoneInk&, const Box& area);

// The columns of a band that have ink, from left to right. White that is wider than any blank parts them.
std::vector<Box> stretchesIn(const ZoneInk&, const Box& band);

// From the top of the tall letters to the baseline, if the box holds one line of print.
Box letterRowsOf(const ZoneInk&, const Box&);
