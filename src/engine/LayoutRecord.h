#pragma once

// Place and role of a region in the page's layout.

#include "imaging/runs/RunList.h"

#include <cstdint>
#include <vector>

namespace LayoutFlag {
enum {
    OrderStart = 0x1,
    Ruled = 0x2,
    Cell = 0x4,
    Text = 0x10,
    BreakAfter = 0x100,
    Headline = 0x200,
    CaptionAbove = 0x400,
    TextFlowsOn = 0x800, // from column to column; not when the first of two ends short
    FirstColumnIsFull = 0x1000,
    AtRightMargin = 0x4000,
    BreakBefore = 0x10000
};
}

// Headers are Header to 7, footers Footer to 10.
namespace LayoutKind {
enum { Text = 1, CaptionOrInset, TimeStamp, Headline, Header, Footer = 8, LastFooter = 10, Undefined = 3000 };
}

inline constexpr int noReference = -2;

struct Borders {
    bool top, left, bottom, right;
};

// points holds pointCount column bounds, or none. In a new object columnValue to endRow are -1.
struct LayoutValues {
    int kind = 1, reference = noReference, columnValue = -2, startColumn = -2, endColumn = -2, startRow = -2,
        endRow = -2, columnIndex, pointCount;
    uint32_t flags;
    std::vector<ColumnSpan> points;
};

struct LayoutRecord {
    LayoutValues values;
    int orderLink = -2;
    Borders borders;
};
