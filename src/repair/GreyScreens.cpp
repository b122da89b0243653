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
    if (!Bm_IsEmpty(bars)) remove(bars, solidBars(page, dpi));
    if (Bm_IsEmpty(bars)) return bars;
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

// Some rows tell that there is none, as on nearly all pages. A ruling fills but one of them, and there is white between
// lines of small print.
bool mayHaveScreens(const BitImage& image, int gap, int dpi) {
    const int step = dpi / 50, lowest = dpi / 10, shortest = 2 * dpi / 3;
    int filled = 0, full = 0, mostFull = 0; // rows in succession; the full ones cross no light print
    for (int y = 0; y < image.height; y += step) {
        const uint8_t* row = &image.rows[size_t(y) * size_t(image.bytesPerRow)];
        const bool isFilled = isLongOnceJoined(row, image.width, lowest, shortest);
        filled = isFilled ? filled + 1 : 0;
        full = isFilled && isLongOnceJoined(row, image.width, gap, shortest) ? full + 1 : 0;
        mostFull = isFilled ? std::max(mostFull, full) : 0;
        if (filled * step >= lowest && mostFull > 1) return true;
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

constexpr int fewestLetters = 4;

// Letters whose strokes are not much wider than the white between dots are lost with it.
int lettersOf(const Bitmap& print, int gap, int dpi) {
    const int lowest = std::max(3 * gap, dpi / 25);
    return findLettersInLines(print, 50 * lowest, Print::Dark).across;
}

int lightLettersOn(const Bitmap& ground, int gap, int dpi) {
    return lettersOf(without(withoutHoles(ground), ground), gap, dpi);
}

// Where each bar of one grey starts, and the end.
std::vector<int> barsOfOneGrey(const Bitmap& ink, const Bitmap& screen, int widestGap, int dpi) {
    constexpr int leastStep = 32;
    const int reach = dpi / 20;
    const std::vector<int> greys = greysOfRows(ink, screen, widestGap);
    const auto usual = [&](int top) { return medianOf(std::vector(&greys[size_t(top)], &greys[size_t(top + reach)])); };
    std::vector<int> starts{0};
    for (int y = reach, first = y; y + reach < screen.height; ++y) {
        if (std::abs(usual(y) - usual(y - reach)) < leastStep) {
            first = y + 1;
            continue;
        }
        if (y == first) starts.push_back(y);
        starts.back() = (first + y) / 2; // of the rows that are near the step
    }
    starts.push_back(screen.height);
    return starts;
}

// Light rows of a table touch dark ones. Those with dark print are no part of the screen then.
void removeDarkPrint(Bitmap& screen, const Bitmap& ink, int widestGap, int dpi) {
    const std::vector<int> starts = barsOfOneGrey(ink, screen, widestGap, dpi);
    for (size_t i = 0; starts.size() > 2 && i + 1 < starts.size(); ++i) {
        const Box bar{.left = 0, .top = starts[i], .right = screen.width - 1, .bottom = starts[i + 1] - 1};
        const Bitmap place = partOf(screen, bar), dots = partOf(ink, bar);
        const int gap = gapOfDots(dots, widestGap, dpi);
        const SeenInk seen = seenFromAfar(dots, place, gap);
        if (200 * Bm_CountPixels(seen.dark) <= Bm_CountPixels(place)) continue; // no dark print at all
        const int light = lightLettersOn(groundOf(place, seen), gap, dpi);
        if (light < fewestLetters || light < lettersOf(seen.dark, gap, dpi))
            Bm_CopyRect(blankLike(place), wholeOf(place), screen, {bar.left, bar.top});
    }
}

// The screen with its dots joined. None: it has no light print.
std::optional<Bitmap> solidScreen(const Bitmap& ink, const Bitmap& screen, int widestGap, int dpi) {
    if (5 * Bm_CountPixels(ink) < Bm_CountPixels(screen)) return std::nullopt; // white would not show on it
    const int gap = gapOfDots(ink, widestGap, dpi);
    const SeenInk seen = seenFromAfar(ink, screen, gap);
    Bitmap ground = groundOf(screen, seen);
    const int light = lightLettersOn(ground, gap, dpi);
    // What is left of the white between dark letters stands in lines, too.
    if (light < fewestLetters || light <= 3 * lettersOf(seen.black, gap, dpi)) return std::nullopt;
    return ground;
}

BitImage halfOf(const BitImage& image) {
    const Bitmap ink = halved(inkOf(image, wholeOf(image)), 2);
    BitImage half{.width = ink.width, .height = ink.height, .xDpi = image.xDpi / 2, .yDpi = image.yDpi / 2};
    half.bytesPerRow = (ink.width + 31) / 32 * 4;
    half.rows.resize(size_t(half.bytesPerRow) * size_t(half.height));
    putInk(ink, wholeOf(half), half);
    return half;
}

}

std::optional<BitImage> withSolidScreens(const BitImage& image) {
    const int dpi = image.xDpi, widestGap = dpi / 45;
    if (widestGap < 3 || !mayHaveScreens(image, widestGap, dpi)) return std::nullopt;
    // No dots are finer than the pixels of the scan.
    if (image.enlargement > 1 && !withSolidScreens(halfOf(image))) return std::nullopt;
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
        if (4 * Bm_CountPixels(solidBars(ink, dpi)) > Bm_CountPixels(ink)) continue; // black, with thin light print
        removeDarkPrint(place, ink, widestGap, dpi);
        const std::optional<Bitmap> solid = solidScreen(common(all, place), place, widestGap, dpi);
        if (!solid) continue;
        if (!result) result = image;
        putInk(united(*solid, without(all, place)), box, *result);
    }
    return result;
}
