/*
 * Finds flow charts and moves their strokes from the page into a bitmap of their own, leaving the
 * words. Large open pieces of ink are sought on a reduced page, and the white areas enclosed in
 * each decide whether it is a drawing: ovals and diamonds, or several separate rectangles. The
 * strokes are then enlarged again to cut them from the full page, provided that words stand in a
 * shape and are few enough for labels. The page changes only after all drawings were examined.
 */
#include "bridge/DrawnShapes.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Right and bottom are the last pixels inside: left 10 and width 30 at scale 2 give 20 to 79.
Box enlarged(const CcrComponent& part, int scale) {
    return {.left = part.left * scale,
            .top = part.top * scale,
            .right = (part.left + part.width) * scale - 1,
            .bottom = (part.top + part.height) * scale - 1};
}

int lettersOn(const Bitmap& part) { return findLettersInLines(part, Eng_Page().yDpi, Print::Dark).across; }

// A table or a frame around a text holds more.
bool mayBeLabels(int letters, const Box& drawing) {
    // Multiplied out instead of divided, so small drawings lose nothing by rounding. One of 2 by 3
    // inches may have 180 letters, and from 10 square inches on the total of 300 decides.
    constexpr int most = 300, mostInSquareInch = 30;
    const int64_t area = int64_t(Box_Width(drawing)) * Box_Height(drawing);
    return letters <= most && int64_t(letters) * Eng_Page().xDpi * Eng_Page().yDpi <= mostInSquareInch * area;
}

Box inkInRow(const Bitmap& image, int y) {
    return Bm_InkBounds(partOf(image, {.left = 0, .top = y, .right = image.width - 1, .bottom = y}));
}

// The left side mirrors the right one, which those that a pen drew never do.
bool isSymmetrical(const Bitmap& area) {
    // Compares the margins left and right of each row. In an area 200 wide they may differ by 10
    // pixels, and one row in ten may differ more.
    const int tolerance = std::max(area.width / 20, 2);
    int rows = 0;
    for (int y = 0; y < area.height; ++y) {
        const Box row = inkInRow(area, y);
        rows += std::abs(row.left + row.right - area.width + 1) <= tolerance;
    }
    return 10 * rows >= 9 * area.height;
}

// The cells of a table are as wide at their ends, also where words touch the rulings, or end in a corner if they lean.
bool isNarrowAtEnds(const Bitmap& area) {
    // Both margins must be at least a twentieth of the width, 10 pixels of 200, so a row reaching
    // near one side fails.
    const auto isInMiddle = [&](int y) {
        const Box row = inkInRow(area, y);
        return 20 * std::min(row.left, area.width - 1 - row.right) >= area.width;
    };
    return isInMiddle(0) && isInMiddle(area.height - 1);
}

// At least 95 percent of the box is filled, which leaves room for rough edges and slight slant.
bool isRectangle(const CcrComponent& gap) { return 20 * gap.pixels >= int64_t(19) * gap.width * gap.height; }

bool isOvalOrDiamond(const CcrComponent& gap) {
    const Bitmap area = pieceOf(gap);
    return !isRectangle(gap) && isSymmetrical(area) && isNarrowAtEnds(area);
}

// The cells of a table share their sides.
bool areLinkedFrames(const std::deque<CcrComponent>& gaps, int inch) {
    // A tenth of an inch on the reduced page, 15 pixels at 150 dpi. Frames must be further apart
    // than this in at least one direction, while neighbouring cells are parted only by a ruling.
    const int least = inch / 10;
    const auto areApart = [=](const CcrComponent& one, const CcrComponent& other) {
        return one.left + one.width + least < other.left || other.left + other.width + least < one.left ||
               one.top + one.height + least < other.top || other.top + other.height + least < one.top;
    };
    const auto standsAlone = [&](const CcrComponent& gap) {
        return std::ranges::all_of(
            gaps, [&](const CcrComponent& other) { return gap.id == other.id || areApart(gap, other); });
    };
    // A single rectangle is not enough, as it may just be a frame around text.
    return gaps.size() > 1 && std::ranges::all_of(gaps, isRectangle) && std::ranges::all_of(gaps, standsAlone);
}

// The white within the strokes
std::deque<CcrComponent> shapesIn(const Bitmap& strokes, int inch) {
    // White that touches the edge of the drawing's box lies outside the strokes, or is open to it.
    const auto isClosed = [&](const FoundComponent& gap) {
        return std::min(gap.left, gap.top) > 0 && gap.left + gap.width < strokes.width &&
               gap.top + gap.height < strokes.height;
    };
    const CcrOptions closed{
        .keepsRuns = true, .filter = isClosed, .minWidth = inch / 4, .minHeight = inch / 10, .ofGaps = true};
    std::deque<CcrComponent> found = Ccr_CreateFromBitmap(strokes, closed).components;
    // Linked frames are kept as a whole or not at all. Otherwise each gap is judged alone, and the
    // cheap test of its height comes before the one that needs its pixels.
    if (!areLinkedFrames(found, inch))
        std::erase_if(found, [=](const CcrComponent& gap) { return gap.height < inch / 6 || !isOvalOrDiamond(gap); });
    return found;
}

}

Bitmap takeDrawnShapes(Bitmap& page) {
    int scale = 2;
    Bitmap small = halved(page);
    for (; Eng_Page().xDpi / scale >= 200; scale *= 2) small = halved(small);
    const int inch = Eng_Page().xDpi / scale;
    const auto isOpen = [](const FoundComponent& part) { return 3 * part.pixels < int64_t(part.width) * part.height; };
    const CcrOptions drawings{.connectivity = Connectivity::Eight,
                              .keepsRuns = true,
                              .filter = isOpen,
                              .minWidth = inch / 4,
                              .minHeight = inch / 4};
    Bitmap taken;
    for (const CcrComponent& drawing : Ccr_CreateFromBitmap(small, drawings).components) {
        Bitmap strokes = pieceOf(drawing);
        const std::deque<CcrComponent> shapes = shapesIn(strokes, inch);
        if (shapes.empty()) continue;
        // Undoes the halvings one by one: scale 4 takes two doublings. Only then do the strokes
        // fit the part of the full page.
        for (int doublings = scale; doublings > 1; doublings /= 2) strokes = doubled(strokes);
        const Box place = enlarged(drawing, scale);
        const Bitmap part = partOf(page, place), words = without(part, strokes);
        // Shapes are placed relative to their drawing, as the words are, so enlarging alone makes
        // the places match.
        const auto holdsWords = [&](const CcrComponent& shape) {
            const Bitmap inside = partOf(words, enlarged(shape, scale));
            // Boxes may hold two letters, too few for a line.
            return isRectangle(shape) ? Bm_InkBounds(inside).left >= 0 : lettersOn(inside) > 0;
        };
        if (!mayBeLabels(lettersOn(words), place) || std::ranges::none_of(shapes, holdsWords)) continue;
        if (!taken) taken = blankLike(page);
        // Only ink that is really on the page is taken, since enlarged strokes are coarse. The
        // union keeps what an overlapping drawing put there before.
        Bm_CopyRect(united(partOf(taken, place), common(part, strokes)), wholeOf(part), taken, {place.left, place.top});
    }
    if (taken) remove(page, taken);
    return taken;
}
