/*
 * Measures boxes, relates two of them and derives moved or grown copies, all from the four
 * inclusive edges. The height, width, top and bottom functions check for an empty box first; the
 * others calculate straight from the raw edges.
 */
#pragma once

// The extents of boxes.

#include "imaging/rects/Box.h"

#include <algorithm>

// These may be asked of an empty box: it has no size and lies at row 0.
inline int Box_Height(const Box& box) { return box.bottom < box.top ? 0 : box.bottom - box.top + 1; }
inline int Box_Width(const Box& box) { return box.bottom < box.top ? 0 : box.right - box.left + 1; }
inline int Box_Top(const Box& box) { return box.bottom < box.top ? 0 : box.top; }
inline int Box_Bottom(const Box& box) { return box.bottom < box.top ? 0 : box.bottom; }

// From one edge to the other: one less than the width or height.
inline int leftToRight(const Box& box) { return box.right - box.left; }
inline int topToBottom(const Box& box) { return box.bottom - box.top; }

inline int centreColumn(const Box& box) { return (box.left + box.right) / 2; }
inline int centreRow(const Box& box) { return (box.top + box.bottom) / 2; }
// One less than the number of columns both have: 2 to 5 and 5 to 9 give 0 for their one common
// column, 2 to 5 and 6 to 9 give -1. Only a negative result means none.
inline int sharedColumns(const Box& a, const Box& b) { return std::min(a.right, b.right) - std::max(a.left, b.left); }
inline int sharedRows(const Box& a, const Box& b) { return std::min(a.bottom, b.bottom) - std::max(a.top, b.top); }

inline Box movedBy(const Box& box, int across, int down) {
    return {.left = box.left + across, .top = box.top + down, .right = box.right + across, .bottom = box.bottom + down};
}
inline Box grownBy(const Box& box, int rim) {
    return {.left = box.left - rim, .top = box.top - rim, .right = box.right + rim, .bottom = box.bottom + rim};
}

inline bool Box_Contains(const Box& outer, const Box& inner) {
    return outer.left <= inner.left && inner.right <= outer.right && outer.top <= inner.top &&
           inner.bottom <= outer.bottom;
}

// Only the centre pixel of the part counts, so the part may stick out: columns 2 to 5 have their
// centre at 3.
inline bool hasMiddleIn(const Box& part, const Box& whole) {
    const int x = centreColumn(part), y = centreRow(part);
    return whole.left <= x && x <= whole.right && whole.top <= y && y <= whole.bottom;
}
