#pragma once

// The ink of a region, run by run, for the run scanner.

#include "fragments/FragmentRecord.h"
#include "fragments/RunScanner.h"
#include "imaging/runs/RunSupplies.h"

#include <cstddef>
#include <optional>

// Ends with BatchEnd when there is no free cell: ask again when there are some.
class RegionInk final : public SpanSupply {
public:
    explicit RegionInk(int region);
    int next(SpanCell*&, int& owner) override;

private:
    bool readRow();

    int region;
    const FragmentSource& source;
    std::optional<BitRowCursor> masked;
    std::optional<WindowCursor> windowed;
    int row = 0, endRow = 0; // the row of `runs`, and the first one after the region
    RowRuns runs;
    size_t position = 0;
};
