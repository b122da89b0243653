#pragma once

// Walking along outlines of level and upright edges. Every direction of travel is seen as heading right, so that one
// rule serves all four.

#include "imaging/rects/Box.h"

#include <span>

enum class Heading { Right, Down, Left, Up };

inline bool isSame(Point a, Point b) { return a.x == b.x && a.y == b.y; }

// Between two different points on one row or column
inline Heading headingOf(Point from, Point to) {
    if (from.x == to.x) return from.y < to.y ? Heading::Down : Heading::Up;
    return from.x < to.x ? Heading::Right : Heading::Left;
}

// The page turned so that the heading points to the right
inline Point asHeadingRight(Point point, Heading heading) {
    switch (heading) {
    case Heading::Down: return {point.y, -point.x};
    case Heading::Left: return {-point.x, -point.y};
    case Heading::Up: return {-point.y, point.x};
    default: return point;
    }
}

inline Point turnedBack(Point point, Heading heading) {
    switch (heading) {
    case Heading::Down: return {-point.y, point.x};
    case Heading::Left: return {-point.x, -point.y};
    case Heading::Up: return {point.y, -point.x};
    default: return point;
    }
}

inline Point stepped(Point from, Heading heading) {
    const Point ahead = turnedBack({1, 0}, heading);
    return {from.x + ahead.x, from.y + ahead.y};
}

inline Heading turned(Heading heading, int quarters) { return Heading((int(heading) + quarters) & 3); } // to the right

// Above 0 when the way from one corner over the next turns right, below 0 when it turns left
inline int turnAt(Point from, Point corner, Point next) {
    if (isSame(from, corner)) return 0;
    const Heading heading = headingOf(from, corner);
    return asHeadingRight(next, heading).y - asHeadingRight(corner, heading).y;
}

// The edges through which somebody with this heading enters the region. Hands over the number of the edge's end corner
// and both ends, turned: the start lies below the end.
template<class Use> void forEachFacingEdge(std::span<const Point> corners, Heading heading, Use&& use) {
    for (size_t i = 0; i < corners.size(); i++) {
        const Point start = asHeadingRight(corners[i ? i - 1 : corners.size() - 1], heading);
        const Point end = asHeadingRight(corners[i], heading);
        if (start.x == end.x && start.y > end.y) use(int(i), start, end);
    }
}
