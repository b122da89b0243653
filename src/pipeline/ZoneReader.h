#pragma once

// Reads regions straight from the page image, one run of ink after the other, without looking for letters or lines.

#include "engine/ObjectSource.h"
#include "imaging/runs/RunSupplies.h"
#include "pipeline/regions/ObjectArea.h"

#include <optional>

// On the page
struct ZoneRun {
    int region, row, first, last;
};

class ZoneReader {
public:
    explicit ZoneReader(ObjectSource& regions) : source(regions) {} // with areas that are up to date

    // From top to bottom, in a row from left to right. Light print gives its light runs. None after the last region.
    std::optional<ZoneRun> next();

private:
    bool openNextRegion();

    ObjectSource& source;
    ObjectArea area{};
    BitRowCursor cursor{};
    RowRuns row;
    size_t taken = 0; // of the row
    int region = 0, y = 0, end = 0;
};
