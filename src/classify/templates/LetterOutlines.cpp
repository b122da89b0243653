/*
 * Finds the outlines by walking round the ink and marking each cell passed. Corners are joined and
 * a border is laid round the raster first; then a scan by rows starts a walk at unmarked ink with
 * no ink to its left. This finds holes too, since the ink to the right of a hole has a blank
 * before it. The marks keep a later start from repeating a walk.
 */
#include "classify/templates/LetterOutlines.h"

#include "classify/templates/EightWords.h"
#include "classify/templates/PaddedInk.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

constexpr int mostOutlines = 24;

// Of a cell.
constexpr uint8_t Blank = 0, Ink = 1, Traced = 2, Outside = 3;

// Pixels that touch only at a corner get joined, so that an outline does not end between them.
void Cls_FillDiagonalGaps(PaddedInk& ink) {
    // Turns .# over #. into .# over ##. Going downwards, a filled cell counts as ink for the next
    // row. The bit operations need cells of 0 and 1, so this runs before other marks are set.
    for (int y = 0; y + 1 < ink.height; ++y) {
        const uint8_t* upper = ink.row(y);
        uint8_t* lower = ink.row(y + 1);
        for (int x = 0; x < ink.width; x += PaddedInk::cellsAtOnce) {
            // Ink of the lower row only, one place to the left and to the right.
            const SixteenCells left = PaddedInk::at(lower + x - 1) & ~PaddedInk::at(upper + x - 1);
            const SixteenCells right = PaddedInk::at(lower + x + 1) & ~PaddedInk::at(upper + x + 1);
            PaddedInk::put(lower + x, PaddedInk::at(lower + x) | (PaddedInk::at(upper + x) & (left | right)));
        }
    }
}

void markSurroundings(PaddedInk& ink) {
    for (int y : {-1, ink.height}) std::fill_n(ink.row(y) - 1, ink.width + 2, Outside);
    for (int y = 0; y < ink.height; ++y) ink.row(y)[-1] = ink.row(y)[ink.width] = Outside;
}

class OutlineWalk {
public:
    OutlineWalk(PaddedInk& ink, Point start)
        : steps{1, ink.rowLength, -1, -ink.rowLength},
          capacity(size_t(std::max(ink.width, 4)) * size_t(std::max(ink.height, 4))), at(start),
          cell(ink.row(start.y) + start.x) {
        outline.reserve(size_t(2 * (ink.width + ink.height)));
    }

    // Follows the outline by turning left on ink and right on blank.
    std::vector<Point> Cls_TraceOutline() {
        const uint8_t *const start = cell, *last = nullptr;
        // Both limits end a walk that does not meet its stopping rule.
        for (size_t step = 0; step < 4 * capacity && outline.size() < capacity; ++step) {
            if (*cell != Blank) {
                // A cell that is left and entered again with only blanks between is listed once.
                if (cell != last) outline.push_back(at);
                last = cell;
                *cell = Traced;
                direction = (direction + 3) % 4;
            } else {
                direction = (direction + 1) % 4;
            }
            move();
            // A single pixel is done when entered from the left again, after its whole
            // surroundings. A longer outline goes on when it comes back moving left, since the
            // walk then turns down from the start.
            if (cell == start && (outline.size() == 1 ? direction == 0 : direction != 2)) break;
        }
        // Empties the member, so an object serves for one walk.
        return std::move(outline);
    }

private:
    // In the same order as `ways`, so that one direction moves `cell` and `at` alike.
    const std::array<int, 4> steps; // right, down, left, up
    const size_t capacity;
    Point at;
    uint8_t* cell;
    unsigned direction = 0;
    std::vector<Point> outline;

    // At the raster's edge it turns until there is a way.
    void move() {
        static constexpr Point ways[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
        while (cell[steps[direction]] == Outside) direction = (direction + 1) % 4;
        cell += steps[direction];
        at = {at.x + ways[direction].x, at.y + ways[direction].y};
    }
};

bool mayStartOutline(const uint8_t* cells) {
    const SixteenCells before = PaddedInk::at(cells - 1);
    return hasAny(SixteenCells((PaddedInk::at(cells) == Ink) & ((before == Blank) | (before == Outside))));
}

}

OutlineSet Cls_TraceOutlines(const ByteRaster& raster) {
    // A raster of 20 by 30 drops outlines of up to 7 points.
    const size_t shortOutline = size_t(std::max((raster.width + raster.height) / 7, 5));
    PaddedInk ink(raster);
    Cls_FillDiagonalGaps(ink);
    markSurroundings(ink);

    OutlineSet set;
    for (int y = 0; y < ink.height; ++y) {
        const uint8_t* row = ink.row(y);
        for (int x = 0; x < ink.width; ++x) {
            // Passes over sixteen cells at once when none can start an outline.
            if (x % PaddedInk::cellsAtOnce == 0 && !mayStartOutline(row + x)) {
                x += PaddedInk::cellsAtOnce - 1;
                continue;
            }
            if (row[x] != Ink || row[x - 1] == Ink || row[x - 1] == Traced) continue;
            std::vector<Point> outline = OutlineWalk(ink, {x, y}).Cls_TraceOutline();
            if (outline.size() <= shortOutline) continue;
            // Short outlines are dropped before this and do not count towards the limit.
            if (set.outlines.size() == mostOutlines) return {};
            set.pointCount += int(outline.size());
            set.outlines.push_back(std::move(outline));
        }
    }
    return set;
}
