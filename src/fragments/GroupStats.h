#pragma once

// What was measured over all fragments of a line candidate.

#include <type_traits>

struct GroupStats {
    bool valid;
    int boxTopRow, boxBottomRow, baseRow, bodyHeight, medianHeight, thinStroke2, thinStroke5, strokeCount50,
        strokeIndex50;
    float skew; // degrees
};

static_assert(std::is_trivially_copyable_v<GroupStats>);
