/*
 * Makes the strokes of the page image thicker by as much as its resolution needs. The resolution
 * class picks three structuring elements from a table, and Pg_ProcessPageBands applies them in
 * turn and puts the result in place of the page image.
 */
#include "engine/ImagePools.h"
#include "engine/PageImage.h"
#include "engine/ResolutionClass.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>
#include <iterator>

namespace {

// Gaps are closed by a dilation and an erosion, and strokes widened by another dilation.
struct Thickening {
    int xClass, yClass;
    const Strel &dilation, &erosion, &widening;
};

Thickening thickeningFor(const ResolutionClass& resolution) {
    // The return type has to be a reference. A copy would end with this function, while the
    // Thickening that it returns still refers to it.
    const auto element = [](FixedElement name) -> const Strel& { return fixedElement(name); };
    using enum FixedElement;
    const Strel &single = element(SinglePixel), &square2 = element(Square2), &square3 = element(Square3),
                &cross = element(Cross3), &rounded = element(Rounded4x4), &upright = Bm_VerticalLine(3);
    const Thickening all[] = {{100, 100, single, single, square2},
                              {200, 200, square2, square2, cross},
                              {300, 300, square3, square2, rounded},
                              {400, 400, square3, square2, rounded},
                              {600, 600, element(Square5), square3, element(Disc6)},
                              {200, 100, element(Bar3), element(Bar3), cross},
                              {100, 200, upright, upright, cross},
                              {200, 400, element(Block2x4), cross, element(Rounded3x4)},
                              {400, 200, element(Block4x2), cross, element(Rounded4x3)}};
    const auto found = std::ranges::find_if(all, [&](const Thickening& entry) {
        return entry.xClass == resolution.xClass && entry.yClass == resolution.yClass;
    });
    // Both classes must match. A pair that is not listed, such as 300 by 200, gets the single
    // pixel for all three steps, which leaves the image as it is.
    return found != std::end(all) ? *found : Thickening{0, 0, single, single, single};
}

} // namespace

int Pg_ProcessPageBands() {
    const Thickening thickening = thickeningFor(Eng_PageResolution());
    const ImageLevelScope level(ImageLevel::Engine);
    // The erosion may take back less than the dilation added. At 600 by 600 Square5 adds four
    // pixels to the width of a stroke and Square3 takes away two, so it is already wider before
    // the last step.
    const Bitmap joined = eroded(dilated(Eng_PageImage(), thickening.dilation), thickening.erosion);
    Eng_SetPageImage(dilated(joined, thickening.widening));
    return 0;
}
