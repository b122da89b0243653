/*
 * Turns rectangles and polygons into pixels, as bits of an image or as labels in a page map.
 * Rectangles are placed and filled row by row. Polygons of both kinds go through one scan that
 * collects where edges cross each row, sorts the crossings and hands the spans between them to a
 * painter, so that the targets differ only in what the painter writes.
 */
#include "pipeline/outlines/OutlinePainting.h"

#include "engine/RegionObject.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/RectList.h"

#include <algorithm>

namespace {

void paintRect(const Box& rect, Bitmap& target, const Placement& place) {
    if (isEmpty(rect)) return;
    const ColumnSpan columns = placed(rect.left, rect.right, place.columnShift, place.x0, target.width);
    const ColumnSpan rows = placed(rect.top, rect.bottom, place.rowShift, place.y0, target.height);
    for (int y = rows.first; y <= rows.last; y++) Bm_SetBitRange(target.row(y), columns.first, columns.last);
}

} // namespace

void Pg_PaintRectList(const RectList& rects, Bitmap& target, const Placement& place) {
    for (const Box& rect : rects) paintRect(rect, target, place);
}

void Pg_PaintComponentBoxes(std::span<const CcrComponent* const> components, Bitmap& target, const Placement& place) {
    // Entries may be null and are passed over.
    for (const CcrComponent* component : components)
        if (component) paintRect(boxOf(*component), target, place);
}

void Pg_FillPolygon(std::span<const Point> corners, int width, int height, const Placement& place,
                    const SpanPainter& painter) {
    // Shifts are zero or negative here: with a rowShift of -2, y = 13 falls in row 3 before y0 is
    // subtracted.
    const auto rowOf = [&](int y) { return (y >> -place.rowShift) - place.y0; };
    const auto columnOf = [&](int x) { return (x >> -place.columnShift) - place.x0; };
    const auto paintSpan = [&](int from, int to, int row) {
        const int first = std::max(columnOf(from), 0), last = std::min(columnOf(to), width - 1);
        if (first <= last && row >= 0 && row < height) painter(first, last, row);
    };
    std::vector<std::vector<int>> crossings(height); // of each row with upright and slanted edges
    for (size_t i = 0; i < corners.size(); i++) {
        const auto [upper, lower] =
            std::minmax(corners[i], corners[(i + 1) % corners.size()], [](Point a, Point b) { return a.y < b.y; });
        // Level edges cross no row below, so they are painted directly. Without this the bottom
        // border would be missing.
        if (upper.y == lower.y) paintSpan(std::min(upper.x, lower.x), std::max(upper.x, lower.x), rowOf(upper.y));
        const int top = rowOf(upper.y), bottom = std::min(rowOf(lower.y), height);
        // The row of the lower end is left out, so a corner between two edges going down counts
        // once and the crossings of a row stay in pairs. It also means that the division below
        // never meets a height of 0.
        for (int row = std::max(top, 0); row < bottom; row++) {
            // The way down from the upper corner, back in full size. For an edge from (0,0) to
            // (40,80) and a rowShift of -2, row 5 gives 20, hence x = 40 * 20 / 80 = 10.
            const int64_t rise = int64_t(row - top) << -place.rowShift;
            crossings[row].push_back(upper.x + int((lower.x - upper.x) * rise / (lower.y - upper.y)));
        }
    }
    for (int row = 0; row < height; row++) {
        std::vector<int>& columns = crossings[row];
        std::ranges::sort(columns);
        // Sorted crossings at 4, 9, 15 and 20 fill 4 to 9 and 15 to 20.
        for (size_t i = 0; i + 1 < columns.size(); i += 2) paintSpan(columns[i], columns[i + 1], row);
    }
}

void Pg_FillOutlinePolygon(const Outline& outline, Bitmap& target, const Placement& place) {
    Pg_FillPolygon(outline.corners, target.width, target.height, place,
                   [&](int first, int last, int row) { Bm_SetBitRange(target.row(row), first, last); });
}

void Pg_PaintOutlineLabel(const Outline& outline, PageImageDescriptor& map, int label) {
    // The map holds its reductions as positive shifts, while a placement wants them negative.
    Pg_FillPolygon(outline.corners, map.width, map.height, {0, 0, -map.xShift, -map.yShift},
                   [&](int first, int last, int row) {
                       uint16_t* cells = map.plane.wordRow(row);
                       // The last column is inclusive, hence the + 1. Labels are cut to 16 bits
                       // and replace what the cells held.
                       std::fill(cells + first, cells + last + 1, uint16_t(label));
                   });
}
