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
#include <cstdlib>
#include <functional>
#include <iterator>
#include <vector>

namespace {

// Connected ink that is as wide and as high as a chart, and mostly white
std::vector<Box> largeDrawings(const Bitmap& page, int dpi) {
    Bitmap small = halved(page);
    int scale = 2;
    for (; dpi / scale >= 200; scale *= 2) small = halved(small);
    std::vector<Box> drawings;
    const auto look = [&](const FoundComponent& part) {
        if (3 * part.pixels < int64_t(part.width) * part.height)
            drawings.push_back(clipped({.left = part.left * scale,
                                        .top = part.top * scale,
                                        .right = (part.left + part.width) * scale - 1,
                                        .bottom = (part.top + part.height) * scale - 1},
                                       wholeOf(page)));
        return false;
    };
    const int least = dpi / scale / 2;
    Ccr_CreateFromBitmap(small,
                         {.connectivity = Connectivity::Eight, .filter = look, .minWidth = least, .minHeight = least});
    return drawings;
}

// Both reach along most of the drawing.
bool hasAxes(const Bitmap& lines) {
    bool isLevel = false, isUpright = false;
    const auto look = [&](const FoundComponent& line) {
        isLevel |= 3 * line.width >= 2 * lines.width;
        isUpright |= 3 * line.height >= 2 * lines.height;
        return false;
    };
    Ccr_CreateFromBitmap(lines, {.connectivity = Connectivity::Eight, .filter = look});
    return isLevel && isUpright;
}

using Pieces = std::vector<const CcrComponent*>;

bool areAlike(const CcrComponent& a, const CcrComponent& b) {
    const int off = 1 + a.height / 12;
    return std::abs(a.width - b.width) <= off && std::abs(a.height - b.height) <= off &&
           5 * std::abs(a.pixels - b.pixels) <= a.pixels + 5;
}

bool standInLine(const CcrComponent& a, const CcrComponent& b) {
    const Box left = boxOf(a), right = boxOf(b);
    const auto [lower, higher] = std::minmax({a.height, b.height});
    return &a != &b && higher <= 2 * lower && 2 * sharedRows(left, right) > lower &&
           4 * -sharedColumns(left, right) <= 3 * higher;
}

// Many alike that are scattered: letters stand in line with others, the entries of a table in columns, and the
// numbers at an axis in a row.
Pieces marksAmong(const Pieces& pieces, int dpi) {
    constexpr int fewest = 6;
    const auto hasNeighbour = [&](const CcrComponent* piece) {
        return std::ranges::any_of(pieces, [&](const CcrComponent* other) { return standInLine(*piece, *other); });
    };
    Pieces loners, scattered, marks;
    std::ranges::copy_if(pieces, std::back_inserter(loners), std::not_fn(hasNeighbour));
    const auto areFewAt = [&](int CcrComponent::*place, const CcrComponent* piece) {
        return std::ranges::count_if(loners, [&](const CcrComponent* other) {
                   return std::abs(piece->*place - other->*place) <= dpi / 100;
               }) <= 3;
    };
    std::ranges::copy_if(loners, std::back_inserter(scattered), [&](const CcrComponent* piece) {
        return areFewAt(&CcrComponent::left, piece) && areFewAt(&CcrComponent::top, piece);
    });
    std::ranges::copy_if(scattered, std::back_inserter(marks), [&](const CcrComponent* piece) {
        return std::ranges::count_if(scattered, [&](const CcrComponent* other) { return areAlike(*piece, *other); }) >=
               fewest;
    });
    const int64_t letters = std::ssize(pieces) - std::ssize(loners);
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
    const auto mayBeLetter = [&](const FoundComponent& piece) {
        if (isCurve(piece, dpi)) Bm_PaintRunChain(piece.runs, taken, 0, 0, 0, 0);
        return std::max(piece.width, piece.height) <= dpi / 4 && std::min(piece.width, piece.height) >= dpi / 60 &&
               5 * piece.pixels > int64_t(piece.width) * piece.height;
    };
    const CcrObject found = Ccr_CreateFromBitmap(
        without(drawing, lines), {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = mayBeLetter});
    if (found.components.size() > most) return {};
    Pieces pieces;
    for (const CcrComponent& piece : found.components) pieces.push_back(&piece);
    const Pieces marks = marksAmong(pieces, dpi);
    if (marks.empty()) return {};
    const auto isMark = [&](const CcrComponent* piece) {
        return std::ranges::any_of(marks, [&](const CcrComponent* mark) { return areAlike(*mark, *piece); });
    };
    for (const CcrComponent* piece : pieces)
        if (isMark(piece) && std::ranges::none_of(pieces, [&](const CcrComponent* other) {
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
        Bm_CopyRect(united(partOf(taken, place), marks), wholeOf(marks), taken, {place.left, place.top});
    }
    if (taken) remove(page, taken);
    return taken;
}
