#pragma once

// Growing a box over several parts, and cutting it to what lies in another.

#include "imaging/rects/Box.h"

#include <algorithm>
#include <vector>

// Ready to be grown. Uniting it with any box on the page gives that box.
inline void Box_SetEmpty(Box& box) { box = {}; }

inline void Box_Union(Box& box, const Box& part) {
    box.left = std::min(box.left, part.left);
    box.top = std::min(box.top, part.top);
    box.right = std::max(box.right, part.right);
    box.bottom = std::max(box.bottom, part.bottom);
}

// Empty without any.
inline Box boxAround(const std::vector<Box>& parts) {
    Box box;
    for (const Box& part : parts) Box_Union(box, part);
    return box;
}

// Empty when they share no pixel.
inline Box clipped(const Box& box, const Box& limits) {
    return {.left = std::max(box.left, limits.left),
            .top = std::max(box.top, limits.top),
            .right = std::min(box.right, limits.right),
            .bottom = std::min(box.bottom, limits.bottom)};
}
