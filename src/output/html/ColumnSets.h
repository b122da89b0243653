#pragma once

// The columns of a page as they stand beside and below each other. Pictures, captions and insets come where the page
// has them, whatever their place in the reading order.

#include "output/PageBlocks.h"

#include <vector>

struct PageColumn {
    int width = 0; // 0: not known
    std::vector<TextBlockRecord*> blocks;
    std::vector<const ZoneEntry*> pictures;
};

struct ColumnSet {
    int top, bottom;
    std::vector<PageColumn> columns;
};

std::vector<ColumnSet> columnSetsOf(const PageContext&);
