#include "pipeline/outlines/OutlineTracing.h"

#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/outlines/OutlineSteps.h"
#include "pipeline/wholepage/PageLevels.h"

bool isInk(const Bitmap& image, Point pixel) {
    return pixel.x >= 0 && pixel.y >= 0 && pixel.x < image.width && pixel.y < image.height &&
           Bm_TestPixel(image, pixel.x, pixel.y);
}

namespace {

// The walk goes between the pixels, with the region on its right hand. A point is the corner that four pixels share:
// its own and those to the left and above.
bool isInkAhead(const Bitmap& image, Point at, Heading heading, bool onTheRight) {
    const Point from = asHeadingRight(at, heading);
    // The middle of the pixel ahead, in half pixels
    const Point middle = turnedBack({2 * from.x + 1, 2 * from.y + (onTheRight ? 1 : -1)}, heading);
    return isInk(image, {middle.x >> 1, middle.y >> 1});
}

// The last pixel inside the region where two borders meet, at its full size
Point pageCorner(Point at, Heading before, Heading after, const ReductionShifts& shifts) {
    const bool isRight = before == Heading::Down || after == Heading::Down;
    const bool isBottom = before == Heading::Left || after == Heading::Left;
    return {(at.x << shifts.x) - isRight, (at.y << shifts.y) - isBottom};
}

} // namespace

std::vector<Point> tracedCorners(const Bitmap& image, Point start, const ReductionShifts& shifts) {
    std::vector<Point> corners;
    Point at = start;
    Heading heading = Heading::Right;
    do {
        at = stepped(at, heading);
        const Heading before = heading;
        if (!isInkAhead(image, at, heading, true))
            heading = turned(heading, 1);
        else if (isInkAhead(image, at, heading, false))
            heading = turned(heading, -1);
        if (heading != before) corners.push_back(pageCorner(at, before, heading, shifts));
    } while (!isSame(at, start) || heading != Heading::Right);
    return corners;
}
