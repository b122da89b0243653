#pragma once

// Source positions on a target of another scale.
// A source pixel becomes 2^shift target pixels, or 2^-shift source pixels become one; then the origin (x0, y0), in
// target pixels, is taken off.

#include "imaging/runs/RunList.h"

#include <algorithm>

struct Placement {
    int x0 = 0, y0 = 0, columnShift = 0, rowShift = 0;
};

// Source positions first to last as target positions, cut at 0 and the size. Empty, last before first, when nothing is
// left.
inline ColumnSpan placed(int first, int last, int shift, int origin, int size) {
    if (shift < 0) {
        first >>= -shift;
        last >>= -shift;
    } else {
        first *= 1 << shift;
        last = (last + 1) * (1 << shift) - 1;
    }
    return {std::max(first - origin, 0), std::min(last - origin, size - 1)};
}
