#include "layout/order/FreeSpace.h"

#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr int clearance = 11; // kept from pictures and texts

struct Span {
    int low, high;
};

// Smaller by the margin at both ends, as far as the middle; wider when it is negative.
Span shrunk(Span span, int margin) {
    const int middle = (span.low + span.high) / 2;
    return {std::min(span.low + margin, middle), std::max(span.high - margin, middle)};
}

// How far the region's own span can grow among the obstacles. It never shrinks.
struct Growth {
    Span own, free;

    void limit(Span obstacle, int distance) {
        if (obstacle.low < own.low) free.low = std::min(std::max(free.low, obstacle.high + distance), own.low);
        if (obstacle.high > own.high) free.high = std::max(std::min(free.high, obstacle.low - distance), own.high);
    }
};

Span rows(const Box& box) { return {box.top, box.bottom}; }
Span columns(const Box& box) { return {box.left, box.right}; }

// Along one direction, before whatever lies in the same stretch of the other.
struct Direction {
    Span (*along)(const Box&), (*across)(const Box&);
    const std::deque<LARulingRgn>& rulings;
};

Span freeSpan(LA& la, const LARgn& region, int margin, const Direction& direction, Span limits) {
    const Span seen = shrunk(direction.across(region), margin);
    Growth growth{direction.along(region), limits};
    const auto meet = [&](const Box& obstacle, int distance) {
        const Span across = direction.across(obstacle);
        if (across.low <= seen.high && across.high >= seen.low) growth.limit(direction.along(obstacle), distance);
    };
    for (const LAPicRgn& picture : la.regions.pictures()) meet(picture, clearance);
    for (const LATextRgn* text : la.regions.text) meet(*text, clearance);
    for (const LARulingRgn& ruling : direction.rulings) meet(ruling, 0);
    return growth.free;
}

void measureSpace(LA& la, LARgn& region, int margin) {
    const Direction sideways{columns, rows, la.regions.verticalRulings},
        upAndDown{rows, columns, la.regions.horizontalRulings};
    const Span width = freeSpan(la, region, margin, sideways, {la.stats.contentLeft(), la.stats.contentRight()});
    const Span height = freeSpan(la, region, margin, upAndDown, {0, noLimitBelow});
    region.space.left = width.low;
    region.space.right = width.high;
    region.space.top = height.low;
    region.space.bottom = height.high;
    la.stats.freeRight = std::max(la.stats.freeRight, width.high);
}

} // namespace

void computeFreeExtents(LA& la) {
    constexpr int margin = 10; // pictures and captions look past what only brushes their edges, texts don't
    for (LAPicRgn& picture : la.regions.pictures()) measureSpace(la, picture, margin);
    for (LATextRgn* text : la.regions.text) measureSpace(la, *text, text->type == TextType::Caption ? margin : -margin);
}
