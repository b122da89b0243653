#pragma once

// Reading a box that may be empty: an empty box has no size and lies at row 0.

#include "imaging/Box.h"

inline int Box_Height(const Box& box) { return box.bottom < box.top ? 0 : box.bottom - box.top + 1; }
inline int Box_Width(const Box& box) { return box.bottom < box.top ? 0 : box.right - box.left + 1; }
inline int Box_Top(const Box& box) { return box.bottom < box.top ? 0 : box.top; }
inline int Box_Bottom(const Box& box) { return box.bottom < box.top ? 0 : box.bottom; }
inline int centreColumn(const Box& box) { return (box.left + box.right) / 2; }
