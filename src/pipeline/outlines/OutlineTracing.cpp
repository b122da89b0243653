#include "pipeline/outlines/OutlineTracing.h"

#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/outlines/OutlineSteps.h"
#include "pipeline/wholepage/PageLevels.h"

namespace {

bool isInk(const Bitmap& image, Point pixel) {
    return pixel.x >= 0 && pixel.y >= 0 && pixel.x < image.width && pixel.y < image.height &&
           Bm_TestPixel(image, pixel.x, pixel.y);
}

// Walks between the pixels with the region on its right hand. A point is the corner that four pixels share: its own and
// those to the left and above.
struct BorderWalk {
    Point at;
    Heading heading = Heading::Right;

    void step() {
        const Point ahead = asHeadingRight(at, heading);
        at = turnedBack({ahead.x + 1, ahead.y}, heading);
    }

    bool isInkAhead(const Bitmap& image, bool onTheRight) const {
        const Point from = asHeadingRight(at, heading);
        // The middle of the pixel ahead, in half pixels
        const Point middle = turnedBack({2 * from.x + 1, 2 * from.y + (onTheRight ? 1 : -1)}, heading);
        return isInk(image, {middle.x >> 1, middle.y >> 1});
    }

    void turn(int quarters) { heading = Heading((int(heading) + quarters) & 3); }
};

// The last pixel inside the region where two borders meet, at its full size
Point pageCorner(Point at, Heading before, Heading after, const ReductionShifts& shifts) {
    const bool isRight = before == Heading::Down || after == Heading::Down;
    const bool isBottom = before == Heading::Left || after == Heading::Left;
    return {(at.x << shifts.x) - isRight, (at.y << shifts.y) - isBottom};
}

} // namespace

std::vector<Point> tracedCorners(const Bitmap& image, Point start, const ReductionShifts& shifts) {
    std::vector<Point> corners;
    BorderWalk walk{start};
    do {
        walk.step();
        const Heading before = walk.heading;
        if (!walk.isInkAhead(image, true))
            walk.turn(1);
        else if (walk.isInkAhead(image, false))
            walk.turn(-1);
        if (walk.heading != before) corners.push_back(pageCorner(walk.at, before, walk.heading, shifts));
    } while (!isSame(walk.at, start) || walk.heading != Heading::Right);
    return corners;
}
