/*
 * Derives the settings of a pass from the page's resolution and the run flags. The resolution
 * class selects the speck element, while the working resolution selects the smallest print.
 */
#include "pipeline/PassSettings.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/PassFlags.h"

namespace {

// Strong cleaning takes a larger element, so larger marks count as specks: class 600 goes from
// Square3 to Block3x5. Class 200 has an element for usual cleaning only if yClass is 400. Null
// means that specks are not told from print.
const Strel* speckElementFor(int xClass, int yClass, bool isStrong) {
    const auto choose = [isStrong](const Strel& usual, const Strel& strong) { return isStrong ? &strong : &usual; };
    const Strel &square2 = fixedElement(FixedElement::Square2), &block2x3 = fixedElement(FixedElement::Block2x3);
    switch (xClass) {
    case 600: return choose(fixedElement(FixedElement::Square3), fixedElement(FixedElement::Block3x5));
    case 400:
        return yClass == 200 ? choose(fixedElement(FixedElement::PairFromLeft), square2) : choose(square2, block2x3);
    case 300: return choose(square2, block2x3);
    case 200:
        if (yClass == 400) return choose(Bm_VerticalLine(2), Bm_VerticalLine(3));
        return isStrong ? &Bm_VerticalLine(2) : nullptr;
    default: return nullptr;
    }
}

// Each direction is judged by itself: 100 dpi across and 50 down give PairFromLeft, two pixels
// wide and one high.
const Strel& smallestPrintFor(const ResolutionClass& resolution) {
    constexpr int leastForTwoPixels = 60;
    const bool isFineAcross = resolution.workXDpi >= leastForTwoPixels;
    if (resolution.workYDpi >= leastForTwoPixels)
        return isFineAcross ? fixedElement(FixedElement::Square2) : Bm_VerticalLine(2);
    return fixedElement(isFineAcross ? FixedElement::PairFromLeft : FixedElement::SinglePixel);
}

} // namespace

PassSettings Pg_SetResolutionParams(uint32_t runFlags) {
    const ResolutionClass resolution = Eng_PageResolution();
    const bool isStrong = runFlags & PassFlag::StrongCleaning;
    return {resolution,
            Pg_GetReductionShifts(),
            isStrong,
            bool(runFlags & PassFlag::KeepPictureSpecks),
            speckElementFor(resolution.xClass, resolution.yClass, isStrong),
            &smallestPrintFor(resolution)};
}
