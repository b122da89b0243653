#include "host/PageScan.h"

#include "host/GreyEnlargement.h"
#include "host/StrokeWidth.h"
#include "host/Thresholding.h"

#include <utility>

namespace hostara {

namespace {

PageScan scanOf(GreyScan grey) {
    PageScan scan{grey.inBlackAndWhite()};
    const double width = strokeWidth(scan.image);
    scan.enlargement = helpfulEnlargement(scan.image, width);
    if (scan.enlargement == 1) {
        // Small letters of a blurred scan close up and look like bold ones, but for what sharpening does to them.
        grey.sharpen();
        BitImage sharper = grey.inBlackAndWhite();
        const double sharperWidth = strokeWidth(sharper);
        const bool opensLetters = 100 * sharperWidth < 89 * width;
        if (!opensLetters) return scan;
        scan.image = std::move(sharper);
        scan.enlargement = helpfulEnlargement(scan.image, sharperWidth);
    }
    if (scan.enlargement > 1) scan.image = grey.inBlackAndWhite(scan.enlargement);
    return scan;
}

}

PageScan scanOf(PnmImage file, int xDpi, int yDpi) {
    GreyImage* const grey = std::get_if<GreyImage>(&file);
    PageScan scan = grey && !isBlackAndWhite(*grey) ? scanOf(GreyScan(std::move(*grey), xDpi))
                                                    : PageScan{toBlackAndWhite(std::move(file), xDpi)};
    scan.image.yDpi = yDpi * scan.enlargement;
    return scan;
}

}
