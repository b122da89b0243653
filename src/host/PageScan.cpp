#include "host/PageScan.h"

#include "host/DotDistance.h"
#include "host/GreyEnlargement.h"
#include "host/StrokeWidth.h"
#include "host/Thresholding.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace hostara {

namespace {

constexpr double thickStroke = 6;

// What makes the letters come out well
struct Treatment {
    bool isSharpened = false, isFat = false;
    int enlargement = 1;
};

// Thin strokes lose most in a blur. Others may also close up and look like bold ones, but for what sharpening does to
// them.
void sharpen(GreyScan& grey, BitImage& image, Treatment& treatment, const Strokes& strokes) {
    const bool isFat = strokes.width >= thickStroke;
    grey.sharpen(isFat);
    BitImage sharper = grey.inBlackAndWhite();
    const Strokes sharperStrokes{strokesOf(sharper).width, strokes.areSmallLetters}; // specks come out, too
    const bool opensLetters = 100 * sharperStrokes.width < 95 * strokes.width;
    if (isFat && !opensLetters) return;
    treatment.isSharpened = true;
    treatment.isFat = isFat;
    image = std::move(sharper);
    if (treatment.enlargement == 1) treatment.enlargement = helpfulEnlargement(image, sharperStrokes);
}

BitImage atFirstSight(GreyScan& grey, Treatment& treatment) {
    BitImage image = grey.inBlackAndWhite();
    const Strokes strokes = strokesOf(image);
    if (dotDistance(image)) return image; // dots are no thin strokes
    treatment.enlargement = helpfulEnlargement(image, strokes);
    if (!grey.isDrawn()) sharpen(grey, image, treatment, strokes);
    if (treatment.enlargement > 1) return grey.inBlackAndWhite(treatment.enlargement);
    return image;
}

BitImage treated(GreyScan& grey, const Treatment& treatment) {
    if (treatment.isSharpened) grey.sharpen(treatment.isFat);
    return grey.inBlackAndWhite(treatment.enlargement);
}

// Only that of a whole sheet in fine resolution is told from the usual one: its letters have strokes as wide as the
// spots in which the ground is looked for.
int likelyResolution(const GreyImage& image) {
    constexpr int fine = 600;
    constexpr double sheets[][2] = {{8.27, 11.69}, {8.5, 11}, {5.83, 8.27}}; // inches
    const auto [shorter, longer] = std::minmax(image.width, image.height);
    const auto isFine = [=](const auto& sheet) {
        return std::abs(shorter - sheet[0] * fine) < fine / 10 && std::abs(longer - sheet[1] * fine) < fine / 10;
    };
    return std::ranges::any_of(sheets, isFine) ? fine : usualDpi;
}

BitImage scanOf(const GreyScan& plain, const Turning& turning, int yDpi, ScanFor use,
                std::optional<Treatment> treatment) {
    const bool isTurned = turning.quarters % 4 || turning.tilt != 0;
    const GreyScan unsharpened = isTurned ? plain.turned(turning) : plain;
    GreyScan grey = unsharpened; // sharp letters have light rims, and between two of these the paper looks ruled
    BitImage image = treatment ? treated(grey, *treatment) : atFirstSight(grey, treatment.emplace());
    unsharpened.addLightRulings(image);
    image.yDpi = yDpi * image.enlargement;
    if (use == ScanFor::Showing) image.dots = grey.inDots(image.enlargement);
    image.turnedScan = [=](const Turning& more) { // letters on their side need another treatment
        return scanOf(plain, turning + more, yDpi, use, more.quarters % 2 ? std::nullopt : treatment);
    };
    return image;
}

}

BitImage scanOf(PnmImage file, int xDpi, int yDpi, ScanFor use) {
    if (GreyImage* const image = std::get_if<GreyImage>(&file); image && image->isWhole() && !isBlackAndWhite(*image)) {
        if (xDpi == 0) xDpi = yDpi = likelyResolution(*image);
        return scanOf(GreyScan::madePlain(std::move(*image), xDpi), {}, yDpi, use, {});
    }
    BitImage image = toBlackAndWhite(std::move(file), xDpi);
    image.yDpi = yDpi;
    return image;
}

}
