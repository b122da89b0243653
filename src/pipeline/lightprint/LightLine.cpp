#include "pipeline/lightprint/LightLine.h"

#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/lightprint/ComponentNeighbours.h"

#include <algorithm>

namespace {

struct Line {
    Bitmap ink;
    Box box;            // from the first letter to the last, as high as the tallest one
    int letters = 0;    // without small signs
    int64_t around = 0; // pixels of what is above and below
};

// No letters: some stand above or below the others.
Line lineAmong(const ComponentList& pieces, const Bitmap& light) {
    if (pieces.empty()) return {};
    const int tallest = pieces.front()->height;
    Line line{.ink = blankLike(light), .box = boxOf(*pieces.front())};
    for (const CcrComponent* piece : pieces) {
        if (8 * std::max(piece->width, piece->height) < tallest) continue; // the dots of a grey ground
        const Box box = boxOf(*piece);
        const bool isLetter = 2 * piece->height > tallest;
        if (4 * (line.box.top - box.top) > tallest || 3 * (box.bottom - line.box.bottom) > tallest) {
            if (isLetter) return {};
            line.around += piece->pixels;
            continue;
        }
        Ccr_PaintComponent(*piece, line.ink, PaintAt::OwnPlace);
        line.letters += isLetter;
        line.box.left = std::min(line.box.left, box.left);
        line.box.right = std::max(line.box.right, box.right);
    }
    return line;
}

// It may stand beside a picture, whose pieces are taller than letters.
Line lineOf(const Bitmap& light) {
    constexpr int mostPieces = 4, fewestLetters = 4;
    const CcrObject found = Ccr_CreateFromBitmap(light, {.connectivity = Connectivity::Eight, .keepsRuns = true});
    ComponentList pieces = Ccr_ListComponents(found);
    std::ranges::stable_sort(pieces, std::greater(), &CcrComponent::height);
    Line line = lineAmong(pieces, light);
    for (int i = 0; i < mostPieces && line.letters <= 2 && !pieces.empty(); ++i) {
        const Box picture = boxOf(*pieces.front());
        std::erase_if(pieces, [&](const CcrComponent* piece) { return sharedColumns(boxOf(*piece), picture) > 0; });
        if (Line rest = lineAmong(pieces, light); rest.letters >= fewestLetters) return rest;
    }
    return line;
}

bool hasThinStrokes(const Line& line) {
    constexpr int highest = 80; // longer runs than its strokes can't be told
    int height = Box_Height(line.box);
    Bitmap ink = copyOf(line.ink);
    for (; height > highest; height /= 2) ink = halved(ink, 2);
    const int thickest = 2 * height / 5;
    return Bm_IsEmpty(openedV(openedH(ink, thickest), thickest));
}

// The ground goes on beside a line. Between dark letters that touch, and within them, white is nearer to the edge.
bool isAmid(const Box& line, const Box& ground) {
    const int least = Box_Height(line) / 3;
    return line.left - ground.left >= least && ground.right - line.right >= least;
}

// Some light letters may touch an edge of their ground. The white between the strokes of a heavy w runs out everywhere.
bool isEnclosed(const Bitmap& light, const Bitmap& page) { return !Bm_IsEmpty(common(light, withoutHoles(page))); }

// One or two figures stand in the middle of a disc or a box. The white within a letter fills it, or lies above or below
// its middle, or the letter does not fill its own box.
bool areFigures(const Box& line, const Box& ground, int64_t groundPixels) {
    const int height = Box_Height(ground), above = line.top - ground.top, below = ground.bottom - line.bottom;
    return Box_Width(line) <= 2 * Box_Height(line) && 5 * Box_Height(line) <= 3 * height &&
           4 * std::abs(above - below) <= height && 4 * groundPixels >= 3 * rectArea(ground);
}

} // namespace

Bitmap lightLineOn(const Bitmap& page, const Bitmap& ground, const ReductionShifts& shifts) {
    Bitmap dark = copyOf(page);
    const Bitmap withoutRulings = opened(ground, fixedElement(FixedElement::Square3));
    Bm_CombineReducedMask(dark, withoutRulings, shifts.x, shifts.y, RasterCode::And);
    const Bitmap whole = joinedH(dark, dark.width); // letters may touch its edge
    const Box box = Bm_InkBounds(dark);
    Line line = lineOf(without(whole, dark));
    const int64_t pixels = line.letters ? Bm_CountPixels(line.ink) : 0;
    if (pixels <= 4 * line.around || 3 * pixels > rectArea(box) || !isAmid(line.box, box) || !hasThinStrokes(line) ||
        !isEnclosed(line.ink, page))
        return {};
    const bool isPrint = line.letters > 2 || areFigures(line.box, box, Bm_CountPixels(whole));
    return isPrint ? std::move(line.ink) : Bitmap();
}
