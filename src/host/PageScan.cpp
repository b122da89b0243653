#include "host/PageScan.h"

#include "host/GreyEnlargement.h"
#include "host/Thresholding.h"

#include <utility>

namespace hostara {

PageScan scanOf(PnmImage file, int xDpi, int yDpi) {
    PageScan scan{toBlackAndWhite(std::move(file), xDpi)};
    const GreyImage* grey = std::get_if<GreyImage>(&file);
    if (grey && !isBlackAndWhite(*grey)) scan.enlargement = helpfulEnlargement(scan.image);
    if (scan.enlargement > 1) scan.image = toBlackAndWhite(enlarged(*grey, scan.enlargement), xDpi * scan.enlargement);
    scan.image.yDpi = yDpi * scan.enlargement;
    return scan;
}

}
