#pragma once

// The white between columns of running text. No line goes on across it, even where the lines of both columns happen to
// stand in step: what is left and right of it must not become one region.

#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"

#include <vector>

class ColumnGutters {
public:
    ColumnGutters(const PassImages&, RegionMerger&); // of the text zones there are

    bool part(const Box& a, const Box& b) const; // boxes of the page that have rows in common

private:
    std::vector<Box> gutters; // at the middle scale
};
