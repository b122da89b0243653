/*
 * Closes narrow bays in an outline. A walk along the corners looks straight ahead wherever the
 * outline turns off into a bay; if a wall faces it within the allowed mouth, the walk goes across
 * and drops the corners in between. A second walk over the mirror image finds bays that only show
 * in the other direction.
 */
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/outlines/OutlineSteps.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

using Corners = std::vector<Point>;

struct Mouth {
    int widest, highest;
};

struct FacingWall {
    size_t edge;
    Point mouthEnd;
};

// The wall across the mouth of a bay that begins at a corner
std::optional<FacingWall> Pg_FindNotchEdge(const Corners& corners, Heading heading, Point corner, Mouth mouth) {
    const bool isLevel = heading == Heading::Right || heading == Heading::Left;
    const int tolerance = isLevel ? mouth.widest : mouth.highest;
    const Point from = asHeadingRight(corner, heading);
    std::optional<FacingWall> wall;
    forEachFacingEdge(corners, heading, [&](int edge, Point start, Point end) {
        // With a corner at x = 100 and a mouth of 20, a wall at 120 is still reached and one at
        // 121 is not.
        const bool isAhead = from.x <= start.x && start.x <= from.x + tolerance;
        if (!isAhead || from.y > start.y || from.y < end.y) return;
        const bool isNearer = !wall || start.x < wall->mouthEnd.x;
        if (isNearer || (start.x == wall->mouthEnd.x && start.y == from.y))
            wall = FacingWall{size_t(edge), {start.x, from.y}};
    });
    if (wall) wall->mouthEnd = turnedBack(wall->mouthEnd, heading);
    return wall;
}

// Cuts off the bays whose first corner the walk meets.
Corners withoutBays(const Corners& corners, Mouth mouth) {
    // Needs at least two corners. The first one is always kept, so it must not belong to a bay.
    Corners result{corners[0]};
    Point before = corners[0], corner = corners[1];
    for (size_t next = 2; next < corners.size(); next++) {
        const Heading heading = headingOf(before, corner);
        if (turnAt(before, corner, corners[next]) > 0) {
            const auto wall = Pg_FindNotchEdge(corners, heading, corner, mouth);
            // Only walls further along the walk can close a bay. Edge 0 is the last of them, as it
            // leads back to the first corner.
            if (wall && (wall->edge == 0 || wall->edge > next)) {
                // For a corner at (100,0) and a wall from (115,30) up to (115,0), the corner moves
                // to (115,0) and the floor at y = 30 is skipped. A corner that then comes twice is
                // removed by the cleaning.
                corner = wall->mouthEnd;
                next = wall->edge;
            }
        }
        result.push_back(corner);
        // The first corner is already in the result, so the outline is closed.
        if (next == 0) return result;
        before = std::exchange(corner, corners[next]);
    }
    result.push_back(corner);
    return result;
}

// The mirror image runs clockwise again and starts with the same corner.
void mirror(Corners& corners) {
    std::reverse(corners.begin() + 1, corners.end());
    for (Point& corner : corners) std::swap(corner.x, corner.y);
}

} // namespace

Outline Pg_RefitOutline(const Outline& outline, int widestMouth, int highestMouth) {
    if (outline.corners.size() < 4) return outline;
    Outline fitted = outline;
    Corners& corners = fitted.corners;
    const auto topLeft =
        std::ranges::min_element(corners, {}, [](Point corner) { return std::pair(corner.y, corner.x); });
    // The topmost corner, the leftmost of several, lies on the outer border and thus in no bay.
    std::rotate(corners.begin(), topLeft, corners.end());
    // The second pass works on swapped axes, so its limits are swapped too. Its own mirroring
    // restores the original axes and direction.
    for (const Mouth mouth : {Mouth{widestMouth, highestMouth}, Mouth{highestMouth, widestMouth}}) {
        if (corners.size() >= 4) corners = withoutBays(corners, mouth);
        Pg_CleanOutline(fitted);
        mirror(corners); // bays show from one side only
    }
    return fitted;
}
