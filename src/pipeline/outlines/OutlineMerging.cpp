/*
 * Joins two outlines by walking along the border of their union. The smaller one is replaced by
 * its box, which is stretched to the larger one if no corner of it lies inside. The walk starts at
 * a corner that is certain to be on the outer border, follows one shape until it enters the other,
 * and changes over there. Cleaning then removes corners left on straight edges.
 */
#include "imaging/rects/BoxUnion.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/outlines/OutlineSteps.h"

#include <algorithm>
#include <optional>

namespace {

using Corners = std::vector<Point>;

bool holds(const Box& box, Point point) {
    return box.left <= point.x && point.x <= box.right && box.top <= point.y && point.y <= box.bottom;
}

// The first edge of the outline that lies ahead of one of two points on a side of a box; their own column without one.
int columnAhead(const Corners& outline, Heading heading, Point a, Point b) {
    a = asHeadingRight(a, heading);
    b = asHeadingRight(b, heading);
    std::optional<int> nearest;
    forEachFacingEdge(outline, heading, [&](int, Point start, Point end) {
        const auto isAhead = [&](Point p) { return start.x >= p.x && end.y <= p.y && p.y <= start.y; };
        // The fallback start.x + 1 lets the first edge found win.
        if ((isAhead(a) || isAhead(b)) && start.x < nearest.value_or(start.x + 1)) nearest = start.x;
    });
    // The result is a column of the turned view, so callers heading left or up have to negate it.
    // Both points lie on one side of the box and share a.x.
    return nearest.value_or(a.x);
}

Box extendedTowards(const Outline& outline, const Box& box) {
    const Corners corners = cornersOf(box);
    if (std::ranges::any_of(corners, [&](Point corner) { return Pg_PointInOutline(corner, outline); })) return box;
    const Point leftTop = corners[0], rightTop = corners[1], rightBottom = corners[2], leftBottom = corners[3];
    // With a right side at 50 and a facing edge at 80 across the row of one of its corners, the
    // box grows to 80. A side with nothing ahead stays where it is.
    return {.left = -columnAhead(outline.corners, Heading::Left, leftTop, leftBottom),
            .top = -columnAhead(outline.corners, Heading::Up, leftTop, rightTop),
            .right = columnAhead(outline.corners, Heading::Right, rightTop, rightBottom),
            .bottom = columnAhead(outline.corners, Heading::Down, leftBottom, rightBottom)};
}

// A corner of the outline that lies on the border of its union with the box
size_t outermostCorner(const Corners& corners, const Box& box) {
    // At least one corner must lie outside the box, or there is nothing to find; the caller checks
    // this first.
    const Point outside = *std::ranges::find_if(corners, [&](Point corner) { return !holds(box, corner); });
    const Heading side = outside.x < box.left    ? Heading::Left
                         : outside.x > box.right ? Heading::Right
                         : outside.y >= box.top  ? Heading::Down
                                                 : Heading::Up;
    // The farthest corner on that side lies at least as far out as the one found, so it is beyond
    // the box and no part of the box can cover it.
    return std::ranges::max_element(corners, {}, [&](Point corner) { return asHeadingRight(corner, side).x; }) -
           corners.begin();
}

struct Entry {
    int edge;
    Point point;
};

// Where a step enters the other outline first
std::optional<Entry> Pg_FindEntryEdge(const Corners& other, Point from, Point to, bool mayEnterAtEnd) {
    // A step without length has no heading.
    if (isSame(from, to)) return std::nullopt;
    const Heading heading = headingOf(from, to);
    const bool lastWins = heading == Heading::Left || heading == Heading::Up;
    const Point start = asHeadingRight(from, heading), end = asHeadingRight(to, heading);
    std::optional<Entry> entry;
    forEachFacingEdge(other, heading, [&](int edge, Point lower, Point upper) {
        const int column = lower.x;
        // The column at the end is left out because the next step starts there and tests it.
        // Leaving out the upper end of the edge keeps two edges that meet in a corner from both
        // matching.
        const bool isOnWay = start.x <= column && column < end.x && upper.y < start.y && start.y <= lower.y;
        const bool isAtEnd = mayEnterAtEnd && column == end.x && upper.y <= start.y && start.y <= lower.y;
        if (!isOnWay && !isAtEnd) return;
        if (!entry || column < entry->point.x || (lastWins && column == entry->point.x))
            entry = Entry{edge, {column, start.y}};
    });
    if (entry) entry->point = turnedBack(entry->point, heading);
    return entry;
}

// Follows one outline until it enters the other, then that one.
Corners borderOfUnion(const Corners& outline, const Corners& box, size_t start) {
    // The limit ends the walk even if it never returns to its first point.
    const size_t mostCorners = outline.size() + 8;
    const Corners *current = &outline, *other = &box;
    Corners border{outline[start]};
    Point at = border.front();
    size_t next = (start + 1) % outline.size();
    while (border.size() < mostCorners) {
        const Point corner = (*current)[next];
        const size_t following = (next + 1) % current->size();
        if (const auto entry = Pg_FindEntryEdge(*other, at, corner, turnAt(at, corner, (*current)[following]) >= 0)) {
            at = entry->point;
            // The edge number serves as the number of the corner to walk to next, now on the other
            // shape.
            next = entry->edge;
            std::swap(current, other);
        } else {
            at = corner;
            next = following;
        }
        // The first point closes the border and is not stored twice.
        if (isSame(at, border.front())) break;
        border.push_back(at);
    }
    return border;
}

} // namespace

Outline Pg_MergeOutlines(const Outline& a, const Outline& b, bool comparesWidths) {
    const auto extent = [&](const Outline& outline) {
        return comparesWidths ? outline.box.right - outline.box.left : outline.box.bottom - outline.box.top;
    };
    // With equal extents, a is the one reduced to its box.
    const bool isASmaller = extent(a) <= extent(b);
    const Outline &smaller = isASmaller ? a : b, &larger = isASmaller ? b : a;
    const Box box = extendedTowards(larger, smaller.box);
    Outline merged;
    merged.box = larger.box;
    Box_Union(merged.box, box);
    merged.corners = cornersOf(box);
    const auto& corners = larger.corners;
    // An outline wholly within the box adds nothing, so the corners of the box are the result. It
    // also ensures that the walk below has a corner outside to start from.
    if (std::ranges::all_of(corners, [&](Point corner) { return holds(box, corner); })) return merged;
    merged.corners = borderOfUnion(corners, merged.corners, outermostCorner(corners, box));
    Pg_CleanOutline(merged);
    return merged;
}
