#pragma once

// What was measured over all fragments of a line candidate.

#include <type_traits>

struct GroupStats {
    bool valid;
    int boxTopRow, boxBottomRow, baseRow, bodyHeight, medianHeight;
    int thinStroke, strokeWidth, fullStroke; // fullStroke: a pixel above the usual width, where some are wider
    bool isRowOfSigns;                       // all alike: dashes or equal signs, and stars once they are read
    bool isLargePrint;                       // beside smaller lines: it joins none of them
    bool isItemNumber;                       // a large one, before the line that follows
    float skew;                              // degrees
};

static_assert(std::is_trivially_copyable_v<GroupStats>);
