#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/runs/RunPainting.h"
#include "repair/InkParts.h"
#include "repair/LettersInLines.h"
#include "repair/PageRepair.h"
#include "repair/SeenFromAfar.h"

using hostara::BitImage;

namespace {

// White runs shorter than the gap count as ink.
Bitmap joinedDots(const Bitmap& page, int gap) { return closedV(closedH(page, gap), gap); }

Bitmap solidBars(const Bitmap& ink, int dpi) { return openedV(openedH(ink, dpi / 6), dpi / 50); }

void fillLetters(Bitmap& ground, int dpi) {
    const auto isLetter = [&](const FoundComponent& gap) { return std::max(gap.width, gap.height) <= dpi / 2; };
    for (const CcrComponent& letter :
         Ccr_CreateFromBitmap(ground, {.keepsRuns = true, .filter = isLetter, .ofGaps = true}).components)
        Ccr_PaintComponent(letter, ground, PaintAt::OwnPlace);
}

// Bars that are full only once the dots are joined, without the frames and rulings that touch them.
Bitmap screensOf(const Bitmap& page, int gap, int dpi) {
    const int shortest = 2 * dpi / 3, thinnest = dpi / 50, lowest = dpi / 10;
    Bitmap joined = joinedDots(page, gap);
    Bitmap bars = openedV(openedH(joined, shortest), thinnest);
    remove(bars, solidBars(page, dpi));
    fillLetters(joined, dpi);
    return connectedTo(bars, openedV(openedH(joined, lowest), lowest), FillMode::Connected8);
}

bool isLongOnceJoined(const uint8_t* row, int width, int gap, int shortest) {
    int start = 0, end = -gap - 1;
    bool isLong = false;
    forEachRun(row, width, [&](int first, int last) {
        if (first - end > gap) start = first;
        end = last;
        isLong |= end - start >= shortest;
    });
    return isLong;
}

// Some rows tell that there is none, as on nearly all pages. A ruling fills but one of them.
bool mayHaveScreens(const BitImage& image, int gap, int dpi) {
    const int step = dpi / 50;
    bool wasLong = false;
    for (int y = 0; y < image.height; y += step) {
        const uint8_t* row = &image.rows[size_t(y) * size_t(image.bytesPerRow)];
        const bool isLong = isLongOnceJoined(row, image.width, gap, 2 * dpi / 3);
        if (isLong && wasLong) return true;
        wasLong = isLong;
    }
    return false;
}

// The widest white between the dots. Once that is filled, much of the ground lies in solid bars, around the print and
// between its lines.
int gapOfDots(const Bitmap& screen, int widestGap, int dpi) {
    for (int gap = 2; gap < widestGap; gap++) {
        const Bitmap joined = joinedDots(screen, gap);
        if (3 * Bm_CountPixels(solidBars(joined, dpi)) > Bm_CountPixels(joined)) return gap;
    }
    return widestGap;
}

// Strokes that are hardly wider than the white between dots show only from afar. Holes that stay open between the dots
// are shorter than stops.
Bitmap groundOf(const Bitmap& screen, const SeenInk& seen) {
    constexpr int longestHole = 2;
    const Bitmap strokes = longRuns(seen.light, longestHole, longestHole);
    return without(screen, connectedTo(strokes, seen.light, FillMode::Connected4));
}

// Letters whose strokes are not much wider than the white between dots are lost with it. What is left of that white
// between dark letters stands in lines, too.
bool holdsLightPrint(const Bitmap& ground, const SeenInk& seen, int lowestLetter) {
    constexpr int fewestLetters = 4;
    const int dpi = 50 * lowestLetter;
    const int light = findLettersInLines(without(withoutHoles(ground), ground), dpi, Print::Dark).across;
    return light >= fewestLetters && light > 3 * findLettersInLines(seen.black, dpi, Print::Dark).across;
}

}

std::optional<BitImage> withSolidScreens(const BitImage& image) {
    const int dpi = image.xDpi, widestGap = dpi / 45;
    if (widestGap < 3 || !mayHaveScreens(image, widestGap, dpi)) return std::nullopt;
    const Bitmap screens = screensOf(inkOf(image, wholeOf(image)), widestGap, dpi);
    std::optional<BitImage> result;
    for (const CcrComponent& screen : Ccr_CreateFromBitmap(screens, {.keepsRuns = true}).components) {
        constexpr int64_t mostPixels = 20'000'000; // each takes two bytes
        if (int64_t(screen.width) * screen.height > mostPixels) continue;
        const Box box = wholeBytes(boxOf(screen), image);
        const Bitmap all = inkOf(result ? *result : image, box);
        Bitmap place = blankLike(all);
        Pg_PaintObjectRuns(&screen.runs, place, box.left, box.top, 0, 0);
        const Bitmap ink = common(all, place);
        const int64_t pixels = Bm_CountPixels(ink);
        if (4 * pixels < screen.pixels) continue;                       // so light that white would not show on it
        if (4 * Bm_CountPixels(solidBars(ink, dpi)) > pixels) continue; // black, with thin light print
        const int gap = gapOfDots(ink, widestGap, dpi);
        const SeenInk seen = seenFromAfar(ink, place, gap);
        const Bitmap ground = groundOf(place, seen);
        if (!holdsLightPrint(ground, seen, std::max(3 * gap, dpi / 25))) continue;
        if (!result) result = image;
        putInk(united(ground, without(all, place)), box, *result);
    }
    return result;
}
