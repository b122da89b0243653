/*
 * Tells on which side of an upright a text lies, and whether a box is tall and narrow enough for a
 * column of marks.
 */
#include "layout/regions/Uprights.h"

TextSide sideOf(const Box& upright, const Box& text) {
    const int middle = text.top + text.bottom; // twice
    if (middle < 2 * upright.top || middle > 2 * upright.bottom) return TextSide::None;
    // Sharing even one column with the upright gives None.
    return text.right < upright.left ? TextSide::Left : text.left > upright.right ? TextSide::Right : TextSide::None;
}

bool isMarkColumn(const Box& box) {
    constexpr int leastHeight = 170;
    const int height = box.bottom - box.top + 1, width = box.right - box.left + 1;
    // At 200 rows, 39 columns pass and 40 do not.
    return height >= leastHeight && height > 5 * width;
}
