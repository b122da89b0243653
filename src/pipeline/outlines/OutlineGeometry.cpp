/*
 * Answers questions about outlines with upright and level edges: area, overlap, fit of the box,
 * whether a point lies inside, and the distance to a side. Tests that depend on direction turn the
 * points first, so that one piece of code serves edges of different headings. Cleaning removes
 * corners that do not change the shape.
 */
#include "pipeline/outlines/OutlineGeometry.h"

#include "imaging/rects/BoxUnion.h"
#include "pipeline/outlines/OutlineSteps.h"

#include <algorithm>

namespace {

bool isBetween(int value, int a, int b) { return (a <= value && value <= b) || (b <= value && value <= a); }

// Both in a direction of travel in which the edge lies level
struct LevelEdge {
    Point before, start, end, after;
};

// How much an edge speaks for the point lying inside: 1 or -1 for each side of it that the point is seen from.
int voteOfEdge(const LevelEdge& edge, Point point) {
    int vote = 0;
    const int row = edge.start.y;
    // The region lies to the right of the direction of travel, so it is below an edge that runs
    // right and above one that runs left.
    if (edge.start.x <= point.x && point.x <= edge.end.x)
        vote += point.y >= row ? 1 : -1;
    else if (edge.end.x <= point.x && point.x <= edge.start.x)
        vote += point.y <= row ? 1 : -1;
    if (point.y != row) return vote;
    const int side = point.x < std::max(edge.start.x, edge.end.x) ? 1 : -1;
    // Where the outline steps sideways on the point's own row, the upright edges before and after
    // the step both reach that row and both vote. One of the two votes is taken back here.
    if (edge.before.y > row && row > edge.after.y) vote += side;
    if (edge.before.y < row && row < edge.after.y) vote -= side;
    return vote;
}

// The corner has to lie between its neighbours, so the tip of a spike that doubles back stays,
// while a repeated corner goes.
bool isNeedless(Point before, Point corner, Point after) {
    const bool onColumn = before.x == corner.x && corner.x == after.x && isBetween(corner.y, before.y, after.y);
    const bool onRow = before.y == corner.y && corner.y == after.y && isBetween(corner.x, before.x, after.x);
    return onColumn || onRow;
}

} // namespace

int64_t Pg_PolygonArea(const Outline& outline) {
    int64_t doubled = 0;
    const auto& corners = outline.corners;
    for (size_t i = 0; i < corners.size(); i++) {
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        // Clockwise outlines give a positive sum: corners (0,0), (10,0), (10,5), (0,5) add up to
        // 100, hence an area of 50. The products are 64 bits wide so that large pages don't
        // overflow.
        doubled += int64_t(a.x) * b.y - int64_t(a.y) * b.x;
    }
    return doubled >> 1;
}

int64_t Pg_BoxOverlapArea(const Outline& a, const Outline& b) {
    const int width = std::min(a.box.right, b.box.right) - std::max(a.box.left, b.box.left);
    const int height = std::min(a.box.bottom, b.box.bottom) - std::max(a.box.top, b.box.top);
    return width < 1 || height < 1 ? 0 : int64_t(width) * height;
}

void Pg_OutlineBox(Outline& outline) {
    // A rectangle without corners has nothing but its box, which must not be cleared.
    if (outline.corners.empty()) return;
    outline.box = {};
    for (const Point corner : outline.corners)
        Box_Union(outline.box, {.left = corner.x, .top = corner.y, .right = corner.x, .bottom = corner.y});
}

bool Pg_PointInOutline(Point point, const Outline& outline) {
    const auto& corners = outline.corners;
    const size_t count = corners.size();
    if (count < 4) return false;
    // Looking up, down, left and right, entries into the region outnumber exits by one if the
    // point is inside, which makes four votes. From outside they cancel out to 0.
    constexpr int votesInside = 4;
    int votes = 0;
    for (size_t i = 0; i < count; i++) {
        const LevelEdge edge{corners[(i + count - 1) % count], corners[i], corners[(i + 1) % count],
                             corners[(i + 2) % count]};
        const Heading level = edge.start.x == edge.end.x ? Heading::Down : Heading::Right;
        const auto seen = [level](Point p) { return asHeadingRight(p, level); };
        votes += voteOfEdge({seen(edge.before), seen(edge.start), seen(edge.end), seen(edge.after)}, seen(point));
    }
    return votes == votesInside;
}

bool Pg_OutlineInside(const Outline& inner, const Outline& outer) {
    // An inner outline without corners counts as inside.
    return std::ranges::all_of(inner.corners, [&](Point corner) { return Pg_PointInOutline(corner, outer); });
}

void Pg_CleanOutline(Outline& outline) {
    auto& corners = outline.corners;
    if (corners.size() == 2 && isSame(corners[0], corners[1])) corners.pop_back();
    if (corners.size() < 3) return;
    std::vector<Point> kept;
    for (size_t i = 0; i < corners.size(); i++) {
        // Comparing with the last corner kept, not the last one read, lets a whole run of points
        // on one edge collapse.
        const Point before = kept.empty() ? corners.back() : kept.back();
        if (!isNeedless(before, corners[i], corners[(i + 1) % corners.size()])) kept.push_back(corners[i]);
    }
    corners = std::move(kept);
}

RowRange Pg_OutlineEdgeExtents(const Outline& outline, int column) {
    RowRange rows{32767, 0};
    for (const Point corner : outline.corners)
        if (corner.x == column) rows = {std::min(rows.top, corner.y), std::max(rows.bottom, corner.y)};
    return rows;
}

int Pg_DistanceToOutline(Point point, const Outline& outline, bool toTheRight) {
    const Heading heading = toTheRight ? Heading::Right : Heading::Left;
    const Point from = asHeadingRight(point, heading);
    int distance = 32767;
    forEachFacingEdge(outline.corners, heading, [&](int, Point start, Point end) {
        // In the turned view a facing edge runs upwards, so its end has the smaller y. Both ends
        // count as part of it.
        if (end.y <= from.y && from.y <= start.y) distance = std::min(distance, start.x - from.x);
    });
    return distance;
}
