/*
 * Sets page images upright and level, and splits or half turns them. The engine is given an image
 * and run over it, then its state tells what it found: a page on its side, a negative, a tilt.
 * Depending on that, the image is scanned again from its greys or taken from the engine as
 * corrected. The state belongs to the latest run, so it must be read before another one starts. An
 * empty result means that the caller keeps the image it has.
 */
#include "bridge/UprightPage.h"

#include "bridge/PageDelivery.h"
#include "bridge/PagePreparation.h"
#include "control/EngineApi.h"
#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/scaling/BitmapTurning.h"
#include "imaging/scaling/SmallAngleRotation.h"
#include "repair/PageRepair.h"
#include "repair/PageResolution.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

using namespace hostara;

BitImage toHost(const Bitmap& image, int xDpi, int yDpi) {
    BitImage result;
    result.width = image.width;
    result.height = image.height;
    // Rows are padded to whole groups of 32 pixels: a width of 33 takes 8 bytes.
    result.bytesPerRow = (image.width + 31) / 32 * 4;
    result.xDpi = xDpi;
    result.yDpi = yDpi;
    for (int y = 0; y < image.height; ++y)
        result.rows.insert(result.rows.end(), image.row(y), image.row(y) + result.bytesPerRow);
    return result;
}

// Half a turn is 16384 units, so 8192 is a right angle.
double toRadians(int engineAngle) { return engineAngle * M_PI / 16384; }

namespace {

// Both the rows and the dots of an image, changed alike
template<class Change> BitImage changed(const BitImage& image, Change change) {
    // Rows and dots share one layout, so the same size and row length serve for both.
    const auto changedRows = [&](const std::vector<uint8_t>& rows) {
        return toHost(change(Bm_NewFromRows(image.width, image.height, {}, rows.data(), image.bytesPerRow)), image.xDpi,
                      image.yDpi);
    };
    BitImage result = changedRows(image.rows);
    // toHost does not know the enlargement, so it is put back here.
    result.enlargement = image.enlargement;
    if (!image.dots.empty()) result.dots = changedRows(image.dots).rows;
    return result;
}

// As the engine has just changed the page
std::vector<uint8_t> uprightDots(const BitImage& image, bool isTurned, bool isInverted) {
    if (image.dots.empty()) return {};
    Bitmap dots = Bm_NewFromRows(image.width, image.height, {}, image.dots.data(), image.bytesPerRow);
    if (isInverted) dots = inverted(dots);
    if (isTurned) dots = Bm_RotateOrtho1(dots);
    // Still the tilt of the run that made the upright page, so no other run may come between.
    if (const int angle = Eng_GetState(State::SkewApplied))
        Ip_RotateSmallAngle(Ip_State(), imageRows(dots), angle, image.xDpi, image.yDpi);
    return toHost(dots, image.xDpi, image.yDpi).rows;
}

BitImage scannedAgain(const BitImage& image, const Turning& turning) {
    BitImage result = image.turnedScan(turning);
    // A scan at twice the enlargement has twice the dpi: 200 becomes 400.
    result.xDpi = image.xDpi * result.enlargement / image.enlargement;
    result.yDpi = image.yDpi * result.enlargement / image.enlargement;
    return result;
}

std::optional<BitImage> uprightSquares(const BitImage& image, int tests, bool* mayHaveDots) {
    constexpr int fifthOfADegree = 18; // more of it begins to close the white between columns
    // In engine units 18 is 0.198 degrees.
    const AttrEntry limits[] = {{.id = int(Param::LargestSkew), .value = fifthOfADegree},
                                {.id = int(Param::SkewConfidence), .value = 5}};
    D_SetParameters(limits);
    const auto runOver = [](const BitImage& page, int steps) {
        return giveImage(page) && D_ProcessPageImage(steps | RunFlag::Straighten) == 0;
    };
    const std::optional<BitImage> solid = withoutDots(image); // dots stand in lines both ways
    // Set before the run, so the caller learns it even when the result is empty.
    if (mayHaveDots) *mayHaveDots = bool(solid);
    if (!runOver(solid ? *solid : image, tests)) return std::nullopt;
    const bool isTurned = Eng_GetState(State::Orientation) == PageOrientation::OnItsSide,
               isInverted = Eng_GetState(State::Inverted);
    const int skew = Eng_GetState(State::SkewApplied);
    // Nothing to correct looks the same to the caller as a failed run.
    if (!isTurned && !isInverted && !skew) return std::nullopt;
    const bool hasGreys = image.turnedScan && !isInverted; // pale print on white would be lost in a negative
    if (hasGreys && isTurned) {                            // from here on it is read like any other page
        BitImage turned = scannedAgain(image, {.quarters = 1});
        // No tests this time: the new scan has its quarter turn already and needs at most
        // straightening. If that changes nothing, the turned scan itself is the result.
        std::optional<BitImage> straight = uprightSquares(turned, 0, mayHaveDots);
        return straight ? std::move(*straight) : std::move(turned);
    }
    // Enlarged letters keep their shape in black and white, too.
    if (hasGreys && image.enlargement == 1) return scannedAgain(image, {.tilt = toRadians(skew)});
    // What the first run found is now passed on as an order, no longer as a test.
    const int turn = isTurned * RunFlag::TurnClockwise, inversion = isInverted * RunFlag::Invert;
    // While it lay on its side, its rulings may have passed for streaks of a scanner.
    if ((solid || isTurned) && !runOver(image, turn | inversion)) return std::nullopt;
    BitImage upright = toHost(Eng_PageImage(), Eng_Page().xDpi, Eng_Page().yDpi);
    upright.enlargement = image.enlargement;
    upright.dots = uprightDots(image, isTurned, isInverted);
    return upright;
}

// The tests are for what may be wrong beside the tilt.
std::optional<BitImage> uprightAfter(int tests, const BitImage& image, bool* mayHaveDots) {
    if (hasSquarePixels(image)) return uprightSquares(image, tests, mayHaveDots);
    // Turning the flat pixels of a fax would make its letters lean.
    const bool isFlat = image.xDpi > image.yDpi;
    // Doubles the direction with the lower resolution: 204 by 98 dpi becomes 204 by 196. The
    // result keeps this size, which straighten has to allow for.
    return uprightSquares(doubled(image, !isFlat, isFlat), tests, nullptr);
}

// Where a part of the image lies once this was turned about its middle: in strips, as it leans.
std::vector<PixelRect> turnedPart(const PixelRect& part, const BitImage& image, double sine) {
    constexpr int tolerance = 2; // pixels
    std::vector<PixelRect> strips;
    for (int y = 0; y < image.height; ++y) {
        // Rows move sideways by their distance from the middle: with a height of 2000 and a sine
        // of 0.01, the top row moves by 10 pixels. The angle is small enough to leave out the
        // cosine. The sine must not be 0, as the next step divides by it.
        const double moved = (image.height / 2.0 - y) * sine;
        // Upper and lower edge lean, too, so a row near a corner meets just a piece of the part.
        // The order of the two depends on the sign of the sine.
        const auto [first, last] = std::minmax({(y - part.bottom) / sine, (y - part.top) / sine});
        const int left = int(std::max(part.left + moved, image.width / 2.0 + first)),
                  right = int(std::ceil(std::min(part.right + moved, image.width / 2.0 + last)));
        if (left >= right) continue;
        // A strip takes the next row while it is less than 2 rows high or both edges are within 2
        // pixels of its own. Steeper edges thus give more strips, but no single rows except at the
        // end.
        const bool goesOn = !strips.empty() &&
                            (y - strips.back().top < tolerance || (std::abs(left - strips.back().left) <= tolerance &&
                                                                   std::abs(right - strips.back().right) <= tolerance));
        if (!goesOn) strips.push_back({left, y, right, y});
        PixelRect& strip = strips.back();
        strip = {std::min(strip.left, left), strip.top, std::max(strip.right, right), y + 1};
    }
    return strips;
}

}

std::optional<BitImage> uprightImage(const BitImage& image, bool* mayHaveDots) {
    return uprightAfter(RunFlag::CorrectOrientation | RunFlag::TestInverted, image, mayHaveDots);
}

bool straighten(Page& page, bool* mayHaveDots) {
    // No tests, so the page is only straightened and its zones need no quarter turn.
    std::optional<BitImage> straight = uprightAfter(0, page.image, mayHaveDots);
    if (!straight || Eng_Page().skewCorrections == 0) return false;
    const double sine = std::sin(toRadians(Eng_Page().skewCorrections));
    // 2 in the direction that was doubled for square pixels, otherwise 1.
    const int across = straight->width / page.image.width, down = straight->height / page.image.height;
    for (Zone& zone : page.zones) {
        std::vector<PixelRect> strips;
        for (PixelRect part : zone.parts.empty() ? std::vector{zone.box} : zone.parts) {
            // Uses the size of the old image, which is why the page gets the new one only after
            // the zones.
            keepOnPage(part, page.image);
            enlargeRect(part, across, down);
            std::ranges::copy(turnedPart(part, *straight, sine), std::back_inserter(strips));
        }
        // A leaning box is no rectangle any more, so even a zone that had just a box ends up with
        // parts.
        zone.box = {};
        zone.parts = std::move(strips);
    }
    page.image = std::move(*straight);
    return true;
}

std::optional<FacingPages> facingPages(const BitImage& image) {
    if (image.width <= image.height || !giveImage(image)) return std::nullopt;
    // Rows hold 8 pixels a byte, so the cut is moved left to a whole byte: 1237 becomes 1232. A
    // cut below 8 becomes 0 and counts as none.
    const int cut = D_FindFacingPages() / 8 * 8;
    if (cut <= 0) return std::nullopt;
    const auto part = [&](int first, int end) {
        return changed(
            image, [&](const Bitmap& both) { return Bm_NewFromRegion(both, first, 0, end - first, image.height, {}); });
    };
    // The end is exclusive, so the column at the cut goes to the second page alone.
    return FacingPages{part(0, cut), part(cut, image.width)};
}

// Half a turn keeps the axes, so both resolutions stay as they are.
BitImage turnedByHalf(const BitImage& image) { return changed(image, Bm_RotateHalf); }
