#pragma once

// The grid of a table zone.

#include "imaging/rects/Box.h"

#include <vector>

// Each list of bounds has one more than there are columns or rows.
struct ZoneRecord {
    int zoneId, kindBits = 8, columnCount, rowCount;
    Box box;
    std::vector<int> columnBounds, rowBounds;
};
