#pragma once

// Growing a box over several parts.

#include "imaging/rects/Box.h"

#include <algorithm>

// Ready to be grown. Uniting it with any box on the page gives that box.
inline void Box_SetEmpty(Box& box) { box = unionStart; }

inline void Box_Union(Box& box, const Box& part) {
    box.top = std::min(box.top, part.top);
    box.bottom = std::max(box.bottom, part.bottom);
    box.left = std::min(box.left, part.left);
    box.right = std::max(box.right, part.right);
}
