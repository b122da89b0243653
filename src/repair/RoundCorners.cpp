/*
 * Gives frames with round corners square ones, one piece of ink at a time. Wide, thinly inked
 * pieces with letters inside are candidates. Their filled shape is compared with its bounding box:
 * what stays free must be small areas at the corners, or the piece is left alone. For each such
 * corner the curve is then erased and the two sides beside it are drawn on until they meet.
 */
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunList.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>

using hostara::BitImage;

namespace {

// Lies in the frame's own bitmap, with right and bottom inclusive. Both flags false means top
// left.
struct Corner {
    Box box; // up to where the sides are straight
    bool isRight, isBottom;
};

// None: the frame has square ones, or leaves free more than corners.
std::vector<Corner> roundCorners(const Bitmap& frame, int letterHeight) {
    const int slack = letterHeight / 8 + 2; // it may lean a little
    const Bitmap place = withoutHoles(frame);
    // Filled, the shape must cover three quarters of its bounding box; an open or branching
    // drawing leaves more free.
    if (4 * Bm_CountPixels(place) < 3 * int64_t(frame.width) * frame.height) return {};
    std::vector<Corner> corners;
    bool isFrame = true;
    const auto look = [&](const FoundComponent& found) {
        const Box box = boxOf(found);
        const bool isRight = box.right >= frame.width - slack, isBottom = box.bottom >= frame.height - slack;
        // A free area must touch exactly one of the left and right edges, and exactly one of top
        // and bottom. One that reaches along a whole side touches two opposite edges and rules out
        // the frame, as does one in the middle of a side.
        isFrame &= isRight != (box.left < slack) && isBottom != (box.top < slack) && 3 * found.width < frame.width &&
                   3 * found.height < frame.height && std::max(found.width, found.height) <= 4 * letterHeight;
        // The curve leaves the side well before it leaves the slack.
        const int across = std::min(2 * (found.width + slack), frame.width / 2),
                  down = std::min(2 * (found.height + slack), frame.height / 2);
        // With letters 24 high the slack is 5, so a free area 20 wide gives a box of 50 columns: 0
        // to 49 on the left. Half the frame is the limit, so that boxes of opposite corners don't
        // overlap.
        corners.push_back({{.left = isRight ? frame.width - across : 0,
                            .top = isBottom ? frame.height - down : 0,
                            .right = isRight ? frame.width - 1 : across - 1,
                            .bottom = isBottom ? frame.height - 1 : down - 1},
                           isRight,
                           isBottom});
        return int(!isFrame);
    };
    int stopped = 0;
    // Opening drops free strips thinner than the slack, such as those beside a leaning side, which
    // would otherwise count as misplaced areas.
    Ip_CcRuns1(imageRows(opened(inverted(place), blockElement(slack, slack))), {Connectivity::Eight}, look, stopped);
    return isFrame ? corners : std::vector<Corner>();
}

// The first ink from a place on, pixel by pixel
template<class IsInk> ColumnSpan firstInk(int from, int step, int length, IsInk isInk) {
    // Both loops use up the same length, so the search ends within it. Going left from 99 over ink
    // in 97 to 95 gives {95, 97}: the smaller place comes first in either direction.
    int first = from, end;
    while (length > 0 && !isInk(first)) first += step, length--;
    for (end = first; length > 0 && isInk(end); length--) end += step;
    return {std::min(first, end - step), std::max(first, end - step)};
}

// The sides go on until they meet.
void makeSquare(const Corner& corner, Bitmap& frame) {
    const auto& [box, isRight, isBottom] = corner;
    // The nearest column and row outside the box, where the sides are still straight and show
    // their place and thickness.
    const int x = isRight ? box.left - 1 : box.right + 1, y = isBottom ? box.top - 1 : box.bottom + 1;
    const auto level = firstInk(isBottom ? frame.height - 1 : 0, isBottom ? -1 : 1, frame.height / 2,
                                [&](int row) { return Bm_TestPixel(frame, x, row); });
    const auto upright = firstInk(isRight ? frame.width - 1 : 0, isRight ? -1 : 1, frame.width / 2,
                                  [&](int column) { return Bm_TestPixel(frame, column, y); });
    // Clears the outermost run of ink in each row, which is the curve or the upright side below or
    // above it. A run that reaches the inner edge of the box stays. So does a blank row: the
    // search then ends just past that edge, which reads as going on.
    for (int row = box.top; row <= box.bottom; row++) {
        const auto curve = firstInk(isRight ? box.right : box.left, isRight ? -1 : 1, Box_Width(box),
                                    [&](int column) { return Bm_TestPixel(frame, column, row); });
        const bool goesOn = isRight ? curve.first <= box.left : curve.last >= box.right; // as the rulings of a table do
        if (!goesOn) Bm_ClearBitRange(frame.row(row), curve.first, curve.last);
    }
    // Both sides are drawn after the clearing, which would take them away again. The level one
    // reaches to the outer edge of the upright one and the upright one to that of the level one,
    // so that no notch is left where they meet.
    const int left = isRight ? x : upright.first, right = isRight ? upright.last : x;
    const int top = isBottom ? y : level.first, bottom = isBottom ? level.last : y;
    for (int row = level.first; row <= level.last; row++) Bm_SetBitRange(frame.row(row), left, right);
    for (int row = top; row <= bottom; row++) Bm_SetBitRange(frame.row(row), upright.first, upright.last);
}

}

std::optional<BitImage> withSquareCorners(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters), narrowest = 5 * height, lowest = 3 * height / 2;
    const auto mayBeFrame = [&](const Box& piece) {
        return Box_Width(piece) >= narrowest && Box_Height(piece) >= lowest;
    };
    // Spares the costly look at the pieces when no box is large enough for a frame.
    if (height == 0 ||
        (std::ranges::none_of(letters.boxes, mayBeFrame) && std::ranges::none_of(letters.tall, mayBeFrame)))
        return std::nullopt;
    return withPiecesChanged(image, letters, narrowest, lowest, [&](const CcrComponent& found) {
        // A low frame may itself be among the letters, and its box contains itself; the comparison
        // of heights keeps it from passing as its own content.
        const auto isInside = [box = boxOf(found)](const Box& letter) {
            return Box_Contains(box, letter) && Box_Height(letter) < Box_Height(box);
        };
        // Ink may cover a quarter of the box at most: 10000 pixels in a frame of 400 by 100.
        if (4 * found.pixels > int64_t(found.width) * found.height || std::ranges::none_of(letters.boxes, isInside))
            return Bitmap();
        Bitmap frame = pieceOf(found);
        const std::vector<Corner> corners = roundCorners(frame, height);
        // The corners have all been found before the first is changed, so drawing can't disturb
        // the search.
        for (const Corner& corner : corners) makeSquare(corner, frame);
        return corners.empty() ? Bitmap() : std::move(frame);
    });
}
