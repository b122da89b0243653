/*
 * Clips a rectangle to the page and copies its rows out: the ink runs of each page row, counted
 * from the rectangle's left edge, go to a plain row coder that appends them to one string.
 */
#include "output/images/PageCuttings.h"

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunExtraction.h"
#include "output/images/RowCoder.h"

#include <algorithm>

bool Out_ClipRectToPage(Box& rect) {
    const int width = Eng_Page().width, height = Eng_Page().height;
    // Right and bottom are inclusive, hence the - 1. The rectangle is overwritten even when
    // nothing is left of it: columns -9 to -5 become 0 to -5, which the test below refuses.
    rect = {.left = std::max(rect.left, 0),
            .top = std::max(rect.top, 0),
            .right = std::min(rect.right, width - 1),
            .bottom = std::min(rect.bottom, height - 1)};
    return rect.left <= rect.right && rect.top <= rect.bottom;
}

std::string Out_CopyPageRect(const Box& rect) {
    std::string rows;
    const auto coder = newRowCoder(ImageCoding::PlainRows, Box_Width(rect), rows);
    const ImageRows& page = Eng_Page().rows;
    for (int y = rect.top; y <= rect.bottom; y++) {
        RowRuns ink;
        Ip_AllRuns2(page.first + y * page.bytesPerRow, rect.left, rect.right, -rect.left, ink);
        coder->addRow(ink);
    }
    return rows;
}
