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
void sharpen(GreyScan& grey, PageScan& scan, double width) {
    const bool isThin = width < thickStroke;
    grey.sharpen(!isThin);
    BitImage sharper = grey.inBlackAndWhite();
    const double sharperWidth = strokeWidth(sharper);
    const bool opensLetters = 100 * sharperWidth < 89 * width;
    if (!isThin && !opensLetters) return;
    scan.image = std::move(sharper);
    if (scan.enlargement == 1) scan.enlargement = helpfulEnlargement(scan.image, sharperWidth);
}

PageScan scanOf(GreyScan& grey) {
    grey.makePlain();
    PageScan scan{grey.inBlackAndWhite()};
    const double width = strokeWidth(scan.image);
    if (width < thickStroke && dotDistance(scan.image)) return scan; // dots are no thin strokes
    scan.enlargement = helpfulEnlargement(scan.image, width);
    if (!grey.isDrawn()) sharpen(grey, scan, width);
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
