#include "host/PageScan.h"

#include "host/DotDistance.h"
#include "host/GreyEnlargement.h"
#include "host/GreyTurning.h"
#include "host/StrokeWidth.h"
#include "host/Thresholding.h"

#include <memory>
#include <utility>

namespace hostara {

namespace {

constexpr double thickStroke = 6;

// Thin strokes lose most in a blur. Others may also close up and look like bold ones, but for what sharpening does to
// them.
void sharpen(GreyScan& grey, BitImage& image, int& enlargement, const Strokes& strokes) {
    const bool isThin = strokes.width < thickStroke;
    grey.sharpen(!isThin);
    BitImage sharper = grey.inBlackAndWhite();
    const Strokes sharperStrokes = strokesOf(sharper);
    const bool opensLetters = 100 * sharperStrokes.width < 95 * strokes.width;
    if (!isThin && !opensLetters) return;
    image = std::move(sharper);
    if (enlargement == 1) enlargement = helpfulEnlargement(image, sharperStrokes);
}

BitImage scanOf(GreyScan& grey) {
    grey.makePlain();
    BitImage image = grey.inBlackAndWhite();
    const Strokes strokes = strokesOf(image);
    if (dotDistance(image)) return image; // dots are no thin strokes
    int enlargement = helpfulEnlargement(image, strokes);
    if (!grey.isDrawn()) sharpen(grey, image, enlargement, strokes);
    return enlargement > 1 ? grey.inBlackAndWhite(enlargement) : image;
}

using Greys = std::shared_ptr<const GreyImage>;

BitImage scanOf(const Greys& greys, const Turning& turning, int xDpi, int yDpi, ScanFor use) {
    const bool isTurned = turning.quarters % 4 || turning.tilt != 0;
    GreyScan grey(isTurned ? std::make_shared<const GreyImage>(turned(*greys, turning)) : greys, xDpi);
    BitImage image = scanOf(grey);
    image.yDpi = yDpi * image.enlargement;
    if (use == ScanFor::Showing) image.dots = grey.inDots(image.enlargement);
    image.turnedScan = [=](const Turning& more) { return scanOf(greys, turning + more, xDpi, yDpi, use); };
    return image;
}

}

BitImage scanOf(PnmImage file, int xDpi, int yDpi, ScanFor use) {
    if (GreyImage* const image = std::get_if<GreyImage>(&file); image && image->isWhole() && !isBlackAndWhite(*image))
        return scanOf(std::make_shared<const GreyImage>(std::move(*image)), {}, xDpi, yDpi, use);
    BitImage image = toBlackAndWhite(std::move(file), xDpi);
    image.yDpi = yDpi;
    return image;
}

}
