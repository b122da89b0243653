#include "host/PageScan.h"

#include "host/DotDistance.h"
#include "host/GreyEnlargement.h"
#include "host/StrokeWidth.h"
#include "host/Thresholding.h"

#include <utility>

namespace hostara {

namespace {

constexpr double thickStroke = 6;

// Thin strokes lose most in a blur. Small letters may also close up and look like bold ones, but for what sharpening
// does to them.
void sharpen(GreyScan& grey, PageScan& scan, const Strokes& strokes) {
    const bool isThin = strokes.width < thickStroke;
    grey.sharpen(!isThin);
    BitImage sharper = grey.inBlackAndWhite();
    const Strokes sharperStrokes = strokesOf(sharper);
    const bool opensLetters = 100 * sharperStrokes.width < 89 * strokes.width;
    if (!isThin && !opensLetters) return;
    scan.image = std::move(sharper);
    if (scan.enlargement == 1) scan.enlargement = helpfulEnlargement(scan.image, sharperStrokes);
}

PageScan scanOf(GreyScan& grey) {
    grey.makePlain();
    PageScan scan{grey.inBlackAndWhite()};
    const Strokes strokes = strokesOf(scan.image);
    if (strokes.width < thickStroke && dotDistance(scan.image)) return scan; // dots are no thin strokes
    scan.enlargement = helpfulEnlargement(scan.image, strokes);
    if (!grey.isDrawn()) sharpen(grey, scan, strokes);
    if (scan.enlargement > 1) scan.image = grey.inBlackAndWhite(scan.enlargement);
    return scan;
}

}

PageScan scanOf(PnmImage file, int xDpi, int yDpi, ScanFor use) {
    PageScan scan;
    if (GreyImage* const image = std::get_if<GreyImage>(&file); image && image->isWhole() && !isBlackAndWhite(*image)) {
        GreyScan grey(std::move(*image), xDpi);
        scan = scanOf(grey);
        if (use == ScanFor::Showing) scan.image.dots = grey.inDots(scan.enlargement);
    } else {
        scan.image = toBlackAndWhite(std::move(file), xDpi);
    }
    scan.image.yDpi = yDpi * scan.enlargement;
    return scan;
}

}
