/*
 * Collects dark areas of a page, at the middle scale, in one shared bitmap. The two functions that
 * add to it do nothing before Pg_CreateReducedPageImage or after Pg_FreeReducedPageImage, so the
 * order of calls decides what is kept.
 */
#include "pipeline/lightprint/DarkGround.h"

#include "engine/ImagePools.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

namespace {

Bitmap darkAreas; // the reduced page image

const Strel& square3() { return fixedElement(FixedElement::Square3); }

} // namespace

Bitmap darkGroundOf(const Bitmap& ink) {
    constexpr int widestGap = 10;
    return joinedH(closed(ink, square3()), widestGap);
}

void Pg_CreateReducedPageImage() {
    const ImageLevelScope level(ImageLevel::Engine);
    darkAreas = Pg_CreateLevelBitmap(1);
}
void Pg_FreeReducedPageImage() { darkAreas = {}; }
bool Pg_HasReducedPageImage() { return bool(darkAreas); }
const Bitmap& Pg_GetReducedPageImage() { return darkAreas; }

void Pg_BuildObjectMaskImage(const Bitmap& ink) {
    if (!darkAreas) return;
    const Bitmap marked = Pg_PaintObjectsWhere(Pg_IsMarkedObject);
    Pg_FilterReducedImage(common(withoutHoles(darkGroundOf(common(ink, marked))), marked));
}

void Pg_FilterReducedImage(const Bitmap& areas) {
    // Erosion takes off the rim before the areas are added, and strips narrower than the element
    // vanish.
    if (darkAreas) add(darkAreas, eroded(areas, square3()));
}
