#include "classify/templates/OutlineTracing.h"

#include <algorithm>

namespace {

constexpr int mostOutlines = 24;

enum Pixel : uint8_t { Blank, Ink, Traced };

ByteRaster inkOnly(const ByteRaster& raster) {
    ByteRaster copy = raster;
    for (uint8_t& pixel : copy.pixels) pixel = pixel ? Ink : Blank;
    return copy;
}

// Pixels that touch only at a corner get joined, so that an outline does not end between them.
void Cls_FillDiagonalGaps(ByteRaster& raster) {
    for (int y = 0; y + 1 < raster.height; ++y) {
        const uint8_t* row = raster.row(y);
        uint8_t* below = raster.row(y + 1);
        for (int x = 0; x < raster.width; ++x) {
            if (!row[x] || below[x]) continue;
            const bool joinsLeft = x > 0 && !row[x - 1] && below[x - 1];
            const bool joinsRight = x + 1 < raster.width && !row[x + 1] && below[x + 1];
            if (joinsLeft || joinsRight) below[x] = Ink;
        }
    }
}

// Moves one pixel right, down, left or up (0 to 3); at the raster's edge it turns until there is a way.
Point move(Point from, int& direction, const ByteRaster& raster) {
    static constexpr Point steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    for (;; direction = (direction + 1) % 4) {
        const Point to{from.x + steps[direction].x, from.y + steps[direction].y};
        if (to.x >= 0 && to.x < raster.width && to.y >= 0 && to.y < raster.height) return to;
    }
}

// Follows the outline by turning left on ink and right on blank.
std::vector<Point> Cls_TraceOutline(ByteRaster& raster, Point start) {
    const size_t capacity = size_t(std::max(raster.width, 4)) * size_t(std::max(raster.height, 4));
    std::vector<Point> outline;
    outline.reserve(size_t(2 * (raster.width + raster.height)));
    Point at = start;
    int direction = 0;
    for (size_t step = 0; step < 4 * capacity && outline.size() < capacity; ++step) {
        uint8_t& pixel = raster.row(at.y)[at.x];
        if (pixel) {
            if (outline.empty() || outline.back().x != at.x || outline.back().y != at.y) outline.push_back(at);
            pixel = Traced;
            direction = (direction + 3) % 4;
        } else {
            direction = (direction + 1) % 4;
        }
        at = move(at, direction, raster);
        const bool isBack = at.x == start.x && at.y == start.y;
        if (isBack && (outline.size() == 1 ? direction == 0 : direction != 2)) break;
    }
    return outline;
}

}

OutlineSet Cls_TraceOutlines(const ByteRaster& raster) {
    const size_t shortOutline = size_t(std::max((raster.width + raster.height) / 7, 5));
    ByteRaster work = inkOnly(raster);
    Cls_FillDiagonalGaps(work);

    OutlineSet set;
    for (int y = 0; y < work.height; ++y) {
        const uint8_t* row = work.row(y);
        for (int x = 0; x < work.width; ++x) {
            if (row[x] != Ink || (x > 0 && row[x - 1])) continue;
            std::vector<Point> outline = Cls_TraceOutline(work, {x, y});
            if (outline.size() <= shortOutline) continue;
            if (set.outlines.size() == mostOutlines) return {};
            set.pointCount += int(outline.size());
            set.outlines.push_back(std::move(outline));
        }
    }
    return set;
}
