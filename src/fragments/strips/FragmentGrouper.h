#pragma once

// Finds text lines that are not straight, by linking their pieces in neighbouring strips of the zone.

#include "fragments/DKDecomposer.h"

class FragmentGrouper {
public:
    explicit FragmentGrouper(DKDecomposer& measuredZone) : zone(measuredZone) {}

    // False: the lines are straight and nothing was changed. True: they are in the zone's groups.
    bool TryGroup();

private:
    DKDecomposer& zone;
};
