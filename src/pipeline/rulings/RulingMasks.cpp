#include "pipeline/rulings/RulingMasks.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/wholepage/PageReduction.h"

#include <utility>

namespace {

constexpr auto Any = RasterCode::Or, Both = RasterCode::And;

// Runs that are still ink when eight columns are joined into one
Bitmap longLevelInk(const Bitmap& large, const PassSettings& settings) {
    const Bitmap halves = halvedColumns(large, Both), quarters = halvedColumns(halves, Both);
    const Bitmap eighths = halvedColumns(quarters, Both);
    const int length = settings.across(5);
    Bitmap lines;
    if (settings.isStrong) {
        lines = openedH(eighths, 3 * length);
    } else {
        const Bitmap dashes = openedH(eighths, length);
        lines = connectedTo(openedH(dashes, 2 * length), closedH(dashes, length / 2), FillMode::HorizontalRuns);
    }
    return halvedRows(doubledColumns(doubledColumns(lines, quarters.width), halves.width), Any);
}

// The same for four rows
Bitmap longUprightInk(const Bitmap& large, const PassSettings& settings) {
    const Bitmap halves = halvedRows(large, settings.isStrong ? Both : Any), quarters = halvedRows(halves, Both);
    const int length = settings.down(12);
    const Bitmap lines = settings.isStrong
                             ? openedV(quarters, length)
                             : common(quarters, openedV(closedV(openedV(quarters, length / 2), length), length));
    return halvedColumns(doubledRows(lines, halves.height), Any);
}

// Components of solid ink as large as the letters of headlines
Bitmap largeLetters(const Bitmap& large, const PassSettings& settings) {
    const Bitmap solid = halved(large, 4);
    const int xDpi = settings.resolution.workXDpi, yDpi = settings.resolution.workYDpi;
    const auto isLetter = [&](const FoundComponent& found) {
        constexpr int leastInk = 10;
        return found.width >= xDpi / 16 && found.width <= 2 * xDpi && found.height >= yDpi / 4 &&
               found.height <= yDpi && found.pixels >= leastInk;
    };
    return chosenPieces(solid, isLetter);
}

// Ink of text lines whose letters are so tall that their stems look like rulings; nothing when they hold little of it.
Bitmap Pg_FindTextLineAreas(const Bitmap& large, const PassSettings& settings) {
    const int xDpi = settings.resolution.workXDpi, yDpi = settings.resolution.workYDpi;
    const Bitmap ink = halved(large);
    const Bitmap letters = openedH(openedV(halved(largeLetters(large, settings), 4), yDpi / 15), xDpi / 40);
    const Bitmap lines = openedH(closedH(letters, xDpi / 5), xDpi / 8);
    // The bars of a chart are as solid, but hang on its frame or axis.
    const auto isFree = [&](const FoundComponent& found) { return found.height <= yDpi && found.width <= 2 * xDpi; };
    Bitmap inkOfLetters = chosenPieces(connectedTo(doubled(common(lines, letters)), ink, FillMode::Connected8), isFree);
    const bool isMostOfIt = 10 * Bm_CountPixels(inkOfLetters) > 8 * Bm_CountPixels(common(ink, doubled(lines)));
    return isMostOfIt ? std::move(inkOfLetters) : Bitmap();
}

// Adds the rest of the lines: what is thin or broken, but lies on the same ink.
Bitmap withWholeInk(const Bitmap& horizontal, const Bitmap& large, const Bitmap& ink, const PassSettings& settings) {
    const Bitmap onPage = common(doubled(horizontal), large);
    const Bitmap nearby = common(dilatedV(onPage, 3), large);
    const Bitmap lines = united(horizontal, openedH(halved(nearby), 3 * settings.across(5)));
    return connectedTo(lines, ink, FillMode::HorizontalRuns);
}

// Vertical rulings that meet no horizontal one must be longer.
Bitmap withoutShortLoners(const RulingMasks& rulings, const PassSettings& settings) {
    Bitmap loners = copyOf(rulings.vertical);
    const Bitmap meeting = takeConnected(common(rulings.vertical, rulings.horizontal), loners, FillMode::Connected8);
    const Bitmap halves = halvedRows(loners, Both), quarters = halvedRows(halves, Both);
    const Bitmap longOnes = openedV(quarters, 2 * settings.down(12) / 3);
    const Bitmap seeds = doubledRows(doubledRows(longOnes, halves.height), loners.height);
    return united(connectedTo(seeds, loners, FillMode::Connected8), meeting);
}

// On the reduced page, letters run into the rulings beside them. On the page itself they are short: small print is
// lower than the 39 rows and narrower than the 62 columns that count at most.
void dropLettersBeside(RulingMasks& rulings, const Bitmap& large, const PassSettings& settings) {
    constexpr int beside = 7;
    constexpr InkOfFour anyInk{1, 1, 1};
    const auto linesIn = [&](const Bitmap& mask, const Bitmap& longInk) {
        return common(mask, halved(reducedToLarge(longInk, settings.shifts, anyInk)));
    };
    const Bitmap& page = Eng_PageImage();
    const int width = Eng_Page().xDpi / 5, height = Eng_Page().yDpi / 5;
    if (!Bm_IsEmpty(rulings.vertical)) {
        const Bitmap lines = linesIn(rulings.vertical, openedV(closedV(page, height / 20), height));
        remove(rulings.vertical, without(dilatedH(lines, beside), lines));
    }
    if (!Bm_IsEmpty(rulings.horizontal)) {
        const Bitmap lines = linesIn(rulings.horizontal, openedH(closedH(page, width / 20), width));
        remove(rulings.horizontal, without(dilatedV(lines, beside), lines));
        // The numbers of a chart stand at the ends of its lines; between two parts of a line, it is worn.
        const int widest = settings.across(60);
        const Bitmap atEnds = without(dilatedH(lines, widest), closedH(dilatedV(lines, beside), widest));
        const Bitmap print = openedV(without(halved(large), rulings.vertical), settings.down(4));
        remove(rulings.horizontal, common(atEnds, dilatedH(print, 3)));
    }
}

} // namespace

Bitmap chosenPieces(const Bitmap& image, const ComponentFilter& isChosen) {
    Bitmap chosen = blankLike(image);
    const CcrOptions options{.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = isChosen};
    for (const CcrComponent& piece : Ccr_CreateFromBitmap(image, options).components)
        Ccr_PaintComponent(piece, chosen, PaintAt::OwnPlace);
    return chosen;
}

RulingMasks Pg_MaskReductionStep(const Bitmap& large, const PassSettings& settings, bool findsRegions) {
    RulingMasks rulings;
    const Bitmap levelInk = longLevelInk(large, settings);
    const Bitmap ink = united(halved(large), levelInk);
    rulings.horizontal = connectedTo(levelInk, ink, FillMode::HorizontalRuns);
    const Bitmap unbroken = joinedV(large, settings.down(2)); // the gaps of worn rulings
    rulings.vertical =
        connectedTo(longUprightInk(unbroken, settings), united(halved(unbroken), levelInk), FillMode::VerticalRuns);
    if (!Bm_IsEmpty(rulings.vertical)) {
        if (const Bitmap text = Pg_FindTextLineAreas(large, settings)) remove(rulings.vertical, text);
    }
    rulings.horizontal = withWholeInk(rulings.horizontal, large, ink, settings);
    rulings.vertical = withoutShortLoners(rulings, settings);
    if (findsRegions) dropLettersBeside(rulings, large, settings);
    return rulings;
}
