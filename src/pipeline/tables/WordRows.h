#pragma once

// Words that stand in one row, maybe of a table. All lengths are those of the large image.

#include "imaging/rects/Box.h"

#include <algorithm>
#include <vector>

struct Span {
    int left, right;
};
inline int widthOf(const Span& span) { return span.right - span.left + 1; }
inline bool overlap(const Span& a, const Span& b) { return a.left <= b.right && b.left <= a.right; }
inline Span spanOf(const Box& box) { return {box.left, box.right}; }

struct WordRow {
    std::vector<Box> words; // from left to right
    int middle;
    std::vector<Box> rulings; // upright ones that cross it
};

inline bool isRuled(const Span& white, const WordRow& row) {
    return std::ranges::any_of(row.rulings, [&](const Box& ruling) { return overlap(spanOf(ruling), white); });
}
