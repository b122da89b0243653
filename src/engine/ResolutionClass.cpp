/*
 * Sorts a page's two resolutions into classes and turns each class into a shift that reduces the
 * page to a working resolution. Resolutions that lie near each other share one class, and low
 * letters move the page to a lower class so that less is reduced. Eng_PageResolution passes the
 * letter height only when hasLowRows is set; otherwise that step is skipped.
 */
#include "engine/ResolutionClass.h"

#include "engine/PageGeometry.h"

#include <algorithm>
#include <cstdlib>

namespace {

int classOf(int dpi) {
    if (dpi < 150) return 100;
    if (dpi < 250) return 200;
    if (dpi < 350) return 300;
    return dpi < 475 ? 400 : 600;
}

int shiftOf(int resolutionClass) {
    switch (resolutionClass) {
    case 100: return 0;
    case 200: return 1;
    case 600: return 3;
    default: return 2;
    }
}

} // namespace

ResolutionClass Eng_ResolutionClass(int xDpi, int yDpi, int letterHeight) {
    int xClass = classOf(xDpi), yClass = classOf(yDpi);
    const int lower = std::min(xClass, yClass), higher = std::max(xClass, yClass);
    const bool isFax = lower == 100 && higher == 200;
    const bool isNear = 2 * std::abs(xDpi - yDpi) < std::min(xDpi, yDpi);
    if (xClass != yClass && isNear)
        xClass = yClass = std::abs(xClass - xDpi) < std::abs(yClass - yDpi) ? xClass : yClass;

    constexpr int lowestLetters = 5; // rows of the reduced page: lower ones run into the rulings beside them
    // The order matters: letters of 18 rows at class 600 give 18 >> 3 = 2, so 400; then 18 >> 2 =
    // 4, so 200.
    for (const int finer : {400, 200})
        if (xClass == yClass && xClass > finer && letterHeight > 0 && letterHeight >> shiftOf(xClass) < lowestLetters)
            xClass = yClass = finer;

    int xShift = shiftOf(xClass), yShift = shiftOf(yClass);
    // A fax page keeps unequal shifts, which even it out: 204 by 98 becomes 102 by 98.
    if (xClass != yClass && !isFax) xShift = yShift = 2;
    return {xClass, yClass, xDpi >> xShift, yDpi >> yShift, xShift, yShift};
}

ResolutionClass Eng_PageResolution() {
    const PageGeometry& page = Eng_Page();
    return Eng_ResolutionClass(page.xDpi, page.yDpi, page.hasLowRows ? page.letterHeight : 0);
}
