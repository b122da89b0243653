#pragma once

// Both rows belong to it.
struct RowRange {
    int top, bottom;
};
