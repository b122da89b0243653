#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cmath>

using hostara::BitImage;

namespace {

enum class Direction { Across, Down };

// A straight line of so many pixels, which falls or moves right by the slope
struct SlantedLine {
    Direction direction;
    double slope;
    int length;

    Point at(int distance) const {
        const int aside = int(std::lround(slope * distance));
        return direction == Direction::Across ? Point{distance, aside} : Point{aside, distance};
    }
};

// Where the image would not reach if its corner were there
void clearBeside(Bitmap& image, Point corner) {
    const auto& [x, y] = corner;
    for (int row = 0; row < image.height; ++row)
        if (row < y || row >= image.height + y)
            Bm_ClearBitRange(image.row(row), 0, image.width - 1);
        else if (x > 0)
            Bm_ClearBitRange(image.row(row), 0, std::min(x, image.width) - 1);
        else
            Bm_ClearBitRange(image.row(row), std::max(image.width + x, 0), image.width - 1);
}

// Combines the image with itself, moved along the line pixel by pixel. What half the way gives is known from before.
Bitmap combinedAlong(Bitmap image, const SlantedLine& line, int sign, int how) {
    for (int known = 1, more; known < line.length && !Bm_IsEmpty(image); known += more) {
        more = std::min(known, line.length - known);
        const Point by{sign * line.at(more).x, sign * line.at(more).y};
        Bm_LibRasterOp(image, wholeOf(image), image, by, how);
        if (how == RasterFunction::And) clearBeside(image, by); // no ink comes from beyond the image
    }
    return image;
}

Bitmap openedAlong(const Bitmap& image, const SlantedLine& line) {
    return combinedAlong(combinedAlong(copyOf(image), line, -1, RasterFunction::And), line, 1, RasterFunction::Or);
}

// A line with little slope must be long, or thick level ones would have such a line in them.
Bitmap slantedLines(const Bitmap& ink, Direction direction, int letterHeight) {
    const double thickest = letterHeight / 1.5;
    Bitmap lines = blankLike(ink);
    // 3 to 20 degrees, each near enough to the next that no line between them is missed
    for (const double slope : {.05, .09, .13, .17, .21, .25, .29, .33, .37}) {
        const int length = std::max(4 * letterHeight, int(thickest / slope));
        if (length > (direction == Direction::Across ? ink.width : ink.height)) continue;
        for (const int sign : {-1, 1}) add(lines, openedAlong(ink, {direction, sign * slope, length}));
    }
    return lines;
}

// What may be slanting lines: no rulings of tables, and no black grounds, in which there are lines of all directions.
Bitmap slantingInk(const Bitmap& ink, int letterHeight) {
    const int side = std::max(letterHeight, 3), ruling = 12 * letterHeight;
    return without(ink, united(opened(ink, blockElement(side, side)), longRuns(ink, ruling, ruling)));
}

std::vector<Box> longPiecesOf(const Bitmap& ink, int letterHeight) {
    std::vector<Box> pieces;
    int code = 0;
    const auto take = [&](const FoundComponent& found) {
        if (std::max(found.width, found.height) >= 5 * letterHeight) pieces.push_back(boxOf(found));
        return 0;
    };
    Ip_BoundBoxes1(imageRows(ink), {Connectivity::Eight, letterHeight, letterHeight}, take, code);
    return pieces;
}

// The image without the lines, and letters that cross them whole.
Bitmap withoutLines(const Bitmap& image, int letterHeight) {
    Bitmap result = copyOf(image);
    const Bitmap small = slantingInk(halved(image), letterHeight / 2);
    const std::vector<Box> pieces = longPiecesOf(small, letterHeight / 2);
    if (pieces.empty()) return result;
    for (const Direction direction : {Direction::Across, Direction::Down}) {
        Bitmap found = blankLike(small);
        for (const Box& piece : pieces) {
            const Bitmap lines = slantedLines(partOf(small, piece), direction, letterHeight / 2);
            Bm_LibRasterOp(lines, wholeOf(lines), found, {piece.left, piece.top}, RasterFunction::Or);
        }
        if (Bm_IsEmpty(found)) continue;
        const Bitmap lines = common(image, doubled(dilated(found, fixedElement(FixedElement::Square3))));
        const Bitmap rest = without(image, lines);
        const int widest = 3 * letterHeight / 4;
        remove(result, without(lines, direction == Direction::Across ? closedV(rest, widest) : closedH(rest, widest)));
    }
    return result;
}

int countLetters(const Bitmap& image, int height) {
    int letters = 0, stopped = 0;
    const auto count = [&](const FoundComponent& found) {
        letters += 2 * found.height > height && 2 * found.height < 3 * height && found.width < 2 * height;
        return 0;
    };
    Ip_BoundBoxes1(imageRows(image), {Connectivity::Eight}, count, stopped);
    return letters;
}

}

std::optional<BitImage> withoutSlantingFrames(const BitImage& image, const PrintedLetters& letters) {
    constexpr int fewestLetters = 8; // that the lines hold together
    const int height = usualHeight(letters), least = 4 * height;
    const auto isLarge = [&](const Box& piece) { return std::min(Box_Width(piece), Box_Height(piece)) >= least; };
    if (height == 0 || (std::ranges::none_of(letters.boxes, isLarge) && std::ranges::none_of(letters.tall, isLarge)))
        return std::nullopt;
    return withPiecesChanged(image, letters, least, least, [&](const CcrComponent& found) -> Bitmap {
        const int runsOfLetters = fewestLetters * height / 2; // at the very least
        if (found.runCount < found.height + runsOfLetters) return {};
        const Bitmap piece = pieceOf(found);
        Bitmap freed = withoutLines(piece, height);
        const bool isFreed = !Bm_IsEmpty(without(piece, freed)) && countLetters(freed, height) >= fewestLetters;
        return isFreed ? std::move(freed) : Bitmap();
    });
}
