/*
 * Joins rectangles of a list when no foreign ink lies between them, as seen in a bitmap where each
 * pixel stands for a block of the page. The rectangles' own blocks are cleared from that bitmap
 * first, so the tests meet only what else is there. After the joining, the blocks of the resulting
 * rectangles are set. Rectangles are in page pixels throughout, and reducedTo converts them at
 * each access.
 */
#include "imaging/rects/RectMerging.h"

#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/RectList.h"

#include <algorithm>

namespace {

constexpr int denseShare = 85; // percent of the bounds that a compact set of rectangles fills

struct Reduction {
    int columnShift, rowShift;
};

// Blocks that are covered in part count in full: with a shift of 3, columns 5 to 17 become 0 to 2.
// Shifting rounds negative edges down, and the limits then cut them to the bitmap.
Box reducedTo(const Bitmap& bitmap, const Box& rect, const Reduction& by) {
    return {.left = std::max(rect.left >> by.columnShift, 0),
            .top = std::max(rect.top >> by.rowShift, 0),
            .right = std::min(rect.right >> by.columnShift, bitmap.width - 1),
            .bottom = std::min(rect.bottom >> by.rowShift, bitmap.height - 1)};
}

bool hasInk(const Bitmap& bitmap, const Box& rect, const Reduction& by) {
    const Box area = reducedTo(bitmap, rect, by);
    for (int y = area.top; y <= area.bottom; y++)
        if (inkInRange(bitmap.row(y), area.left, area.right)) return true;
    return false;
}

using ChangeRange = void(uint8_t* row, int first, int last);

void changeAll(Bitmap& bitmap, const RectList& rects, const Reduction& by, ChangeRange* change) {
    for (const Box& rect : rects) {
        const Box area = reducedTo(bitmap, rect, by);
        for (int y = area.top; y <= area.bottom; y++) change(bitmap.row(y), area.left, area.right);
    }
}

bool isBlankBetween(const Box& a, const Box& b, const Box& both, const Bitmap& occupancy, const Reduction& by) {
    const RectList between = Rect_Subtract({both}, {a, b});
    // Growing by one block on each side also takes in ink close to the gap: with a column shift of
    // 2, a gap over columns 10 and 11 is searched from 6 to 15, blocks 1 to 3.
    return !Bm_AnyInkInRects(Rect_NewGrown(between, 1 << by.columnShift, 1 << by.rowShift), occupancy, by.columnShift,
                             by.rowShift);
}

}

bool Bm_AnyInkInRects(const RectList& rects, const Bitmap& bitmap, int columnShift, int rowShift) {
    return std::any_of(rects.begin(), rects.end(), [&](const Box& rect) {
        return hasInk(bitmap, rect, {columnShift, rowShift});
    });
}

bool Bm_MergeRectsOverBlank(RectList& rects, int minWidth, int minHeight, Bitmap& occupancy, int columnShift,
                            int rowShift) {
    if (rects.size() < 2) return false;
    const Reduction by{columnShift, rowShift};
    changeAll(occupancy, rects, by, Bm_ClearBitRange); // leaves the ink of everything else
    const Box bounds = *Rect_Bounds(rects);
    // Being small in one direction is enough.
    const auto isSmall = [&](const Box& rect) {
        return rect.right - rect.left < minWidth || rect.bottom - rect.top < minHeight;
    };
    RectList merged;
    // Two rectangles of 10 by 10 with one blank column between fill 200 of 210 pixels, more than
    // 85 percent, and are joined at once. Overlaps count twice in the total. Any foreign ink
    // within the bounds leads to the pairwise way instead.
    if (Rect_TotalArea(rects) * 100 > rectArea(bounds) * denseShare && !hasInk(occupancy, bounds, by)) {
        merged.push_back(bounds);
    } else {
        merged.push_back(rects.front());
        for (size_t i = 1; i < rects.size(); i++) {
            // Taken anew in each round, since push_back may move the elements. It may already be a
            // joined rectangle, so the next one is measured against the whole of it.
            Box& current = merged.back();
            const Box both = *Rect_Bounds({current, rects[i]});
            if ((isSmall(current) || isSmall(rects[i])) && isBlankBetween(current, rects[i], both, occupancy, by))
                current = both;
            else
                merged.push_back(rects[i]);
        }
    }
    rects = std::move(merged);
    // A joined rectangle is entered as solid ink, the former gaps included.
    changeAll(occupancy, rects, by, Bm_SetBitRange);
    return true;
}
