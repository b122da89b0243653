/*
 * Finds charts on a page and moves their marks and curves from it into a bitmap of their own.
 * Large, mostly white drawings are sought on a reduced page, then each is examined at full size:
 * its long lines must form axes, and what remains is sorted into curves, marks and letters. Axes
 * and words stay on the page. The rulings must have been found before, since without both level
 * and upright ones nothing is looked for.
 */
#include "bridge/ChartMarks.h"

#include "engine/PageGeometry.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunPainting.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <vector>

namespace {

// Connected ink that is as wide and as high as a chart, and mostly white
std::vector<Box> largeDrawings(const Bitmap& page, int dpi) {
    // Halved until less than 200 dots per inch remain: 300 dpi ends at scale 2 with 150, 600 dpi
    // at scale 4 with 150.
    Bitmap small = halved(page);
    int scale = 2;
    for (; dpi / scale >= 200; scale *= 2) small = halved(small);
    std::vector<Box> drawings;
    // Used as a visitor: it notes the boxes itself and returns false, so that no components are
    // kept. Boxes are clipped because scaling them up can pass the edge of the page.
    const auto look = [&](const FoundComponent& part) {
        if (3 * part.pixels < int64_t(part.width) * part.height)
            drawings.push_back(clipped({.left = part.left * scale,
                                        .top = part.top * scale,
                                        .right = (part.left + part.width) * scale - 1,
                                        .bottom = (part.top + part.height) * scale - 1},
                                       wholeOf(page)));
        return false;
    };
    // Half an inch on the reduced page: 75 pixels at 300 dpi and scale 2.
    const int least = dpi / scale / 2;
    Ccr_CreateFromBitmap(small,
                         {.connectivity = Connectivity::Eight, .filter = look, .minWidth = least, .minHeight = least});
    return drawings;
}

// Both reach along most of the drawing.
bool hasAxes(const Bitmap& lines) {
    // One connected piece may satisfy both, as axes that meet in a corner do. In a drawing 900
    // pixels wide, the level one must span 600.
    bool isLevel = false, isUpright = false;
    const auto look = [&](const FoundComponent& line) {
        isLevel |= 3 * line.width >= 2 * lines.width;
        isUpright |= 3 * line.height >= 2 * lines.height;
        return false;
    };
    Ccr_CreateFromBitmap(lines, {.connectivity = Connectivity::Eight, .filter = look});
    return isLevel && isUpright;
}

// Sums its ink in a grid of three by three, a coarse picture of the shape that areAlike compares.
// It reads the runs, so the components must have been made with keepsRuns. In a box 12 wide,
// column 5 falls into the middle third, as 3 * 5 / 12 is 1.
struct Piece : CcrComponent {
    std::array<int, 9> ninths{}; // the ink in each of its box

    explicit Piece(const CcrComponent& ink) : CcrComponent(ink) {
        for (size_t row = 0; row < size_t(runs.rowCount); ++row)
            for (int i = runs.rowIndex[row]; i < runs.rowIndex[row + 1]; ++i)
                for (int x = runs.runs[size_t(i)].first; x <= runs.runs[size_t(i)].last; ++x)
                    ++ninths[3 * (3 * row / size_t(height)) + size_t(3 * (x - left) / width)];
    }
};

using Pieces = std::vector<const Piece*>;

// In shape, too: figures have one size. Edges of small marks differ by some pixels.
bool areAlike(const Piece& a, const Piece& b) {
    // Taken from the first piece alone, so swapping the two can change a close decision. A height
    // of 24 allows 3 pixels.
    const int off = 1 + a.height / 12;
    if (std::abs(a.width - b.width) > off || std::abs(a.height - b.height) > off) return false;
    int differences = 0;
    for (size_t i = 0; i < a.ninths.size(); ++i) differences += std::abs(a.ninths[i] - b.ninths[i]);
    // Six pixels of difference are free, and more are allowed in proportion to the ink: two pieces
    // of 70 pixels each may differ by 16.
    return 14 * (differences - 6) <= a.pixels + b.pixels;
}

// As the point or minus of a number, or the dot of an i
bool isMarkOf(const Piece& letter, const Piece& piece) {
    const Box box = boxOf(piece), around = grownBy(boxOf(letter), letter.height / 3);
    return 2 * piece.height < letter.height && sharedRows(box, around) >= 0 && sharedColumns(box, around) >= 0;
}

// Not the same both ways: a dot stands in line with its letter, but the letter not with its dot.
// Otherwise, heights of 20 and 30 need more than 10 shared rows and a gap of at most 22 columns.
bool standInLine(const Piece& a, const Piece& b) {
    const Box left = boxOf(a), right = boxOf(b);
    const auto [lower, higher] = std::minmax({a.height, b.height});
    return &a != &b && (isMarkOf(b, a) || (higher <= 2 * lower && 2 * sharedRows(left, right) > lower &&
                                           4 * -sharedColumns(left, right) <= 3 * higher));
}

// Many alike that are scattered: letters stand in line with others, the entries of a table in columns, and the
// numbers at an axis in a row.
Pieces marksAmong(const Pieces& pieces, int dpi) {
    constexpr int fewest = 6;
    const auto hasNeighbour = [&](const Piece* piece) {
        return std::ranges::any_of(pieces, [&](const Piece* other) { return standInLine(*piece, *other); });
    };
    Pieces loners, scattered, marks;
    std::ranges::copy_if(pieces, std::back_inserter(loners), std::not_fn(hasNeighbour));
    // The piece counts itself, so two others may share its column or row, within 3 pixels at 300
    // dpi.
    const auto areFewAt = [&](int Piece::*place, const Piece* piece) {
        return std::ranges::count_if(loners, [&](const Piece* other) {
                   return std::abs(piece->*place - other->*place) <= dpi / 100;
               }) <= 3;
    };
    std::ranges::copy_if(loners, std::back_inserter(scattered), [&](const Piece* piece) {
        return areFewAt(&Piece::left, piece) && areFewAt(&Piece::top, piece);
    });
    std::ranges::copy_if(scattered, std::back_inserter(marks), [&](const Piece* piece) {
        return std::ranges::count_if(scattered, [&](const Piece* other) { return areAlike(*piece, *other); }) >= fewest;
    });
    const int64_t letters = std::ssize(pieces) - std::ssize(loners);
    // The marks must be at least a quarter as many as the pieces with neighbours: beside 40 of
    // those, 9 marks are too few.
    return 4 * std::ssize(marks) >= letters ? marks : Pieces();
}

// The lines between the marks: long and thin, or slanted
bool isCurve(const FoundComponent& piece, int dpi) {
    const auto [lower, higher] = std::minmax(piece.width, piece.height);
    return higher > dpi / 8 && (lower < dpi / 60 || 5 * piece.pixels <= int64_t(piece.width) * piece.height);
}

// What is like a mark is one, unless a letter stands beside it. Empty: this is no chart with marks.
Bitmap marksAndCurvesOn(const Bitmap& drawing, int dpi) {
    constexpr size_t most = 2000; // a picture has more pieces
    const Bitmap lines = longRuns(drawing, dpi / 4, dpi / 4);
    if (!hasAxes(lines)) return {};
    Bitmap taken = blankLike(drawing);
    // Paints the curves at once, while their runs are at hand, and keeps only pieces for the
    // comparison. What isCurve accepts is too thin or too sparse to be kept, so no piece is
    // treated twice.
    const auto mayBeLetter = [&](const FoundComponent& piece) {
        if (isCurve(piece, dpi)) Bm_PaintRunChain(piece.runs, taken, 0, 0, 0, 0);
        return std::max(piece.width, piece.height) <= dpi / 4 && std::min(piece.width, piece.height) >= dpi / 60 &&
               5 * piece.pixels > int64_t(piece.width) * piece.height;
    };
    const CcrObject found = Ccr_CreateFromBitmap(
        without(drawing, lines), {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = mayBeLetter});
    // Also bounds the work below, which compares pieces with each other.
    if (found.components.size() > most) return {};
    // The pointers in the lists point into this vector, so it must neither grow nor go before
    // them.
    const std::vector<Piece> all(found.components.begin(), found.components.end());
    Pieces pieces;
    for (const Piece& piece : all) pieces.push_back(&piece);
    const Pieces marks = marksAmong(pieces, dpi);
    if (marks.empty()) return {};
    const auto isMark = [&](const Piece* piece) {
        return std::ranges::any_of(marks, [&](const Piece* mark) { return areAlike(*mark, *piece); });
    };
    // Looks through all pieces again, because marks that stand close together were no loners. They
    // may be neighbours of each other, only not of something unlike a mark.
    for (const Piece* piece : pieces)
        if (isMark(piece) && std::ranges::none_of(pieces, [&](const Piece* other) {
                return standInLine(*piece, *other) && !isMark(other);
            }))
            Ccr_PaintComponent(*piece, taken, PaintAt::OwnPlace);
    return taken;
}

}

Bitmap takeChartMarks(Bitmap& page) {
    Bitmap taken;
    if (Eng_GetHorizontalRulings().empty() || Eng_GetVerticalRulings().empty()) return taken;
    for (const Box& place : largeDrawings(page, Eng_Page().xDpi)) {
        const Bitmap marks = marksAndCurvesOn(partOf(page, place), Eng_Page().xDpi);
        if (!marks) continue;
        if (!taken) taken = blankLike(page);
        // Boxes of drawings can overlap. Without the union, this copy would wipe out marks taken
        // from an earlier one.
        Bm_CopyRect(united(partOf(taken, place), marks), wholeOf(marks), taken, {place.left, place.top});
    }
    // Only now is the page changed, so each drawing was judged on the full ink.
    if (taken) remove(page, taken);
    return taken;
}
