#include "pipeline/lightprint/DarkGround.h"

#include "engine/ImagePools.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunSmoothing.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

namespace {

Bitmap darkAreas; // the reduced page image

const Strel& square3() { return fixedElement(FixedElement::Square3); }

// The light letters are holes in the dark ground.
Bitmap withoutHoles(const Bitmap& ink) {
    const Bitmap joined = closed(ink, square3());
    constexpr int widestGap = 10;
    Bitmap ground = blankLike(joined);
    Bm_FilterRunsH(joined, ground, widestGap, Outside::Blank);
    Bitmap filled = blankLike(ground);
    Bm_SeedFillFrom(ground, filled, FillMode::Connected8);
    return filled;
}

} // namespace

void Pg_CreateReducedPageImage() {
    const ImageLevelScope level(ImageLevel::Engine);
    darkAreas = Pg_CreateLevelBitmap(1);
}
void Pg_FreeReducedPageImage() { darkAreas = {}; }
bool Pg_HasReducedPageImage() { return bool(darkAreas); }
const Bitmap& Pg_GetReducedPageImage() { return darkAreas; }

int Pg_BuildObjectMaskImage(const Bitmap& ink) {
    if (!darkAreas) return -1;
    const Bitmap marked = Pg_PaintObjectsWhere(Pg_IsMarkedObject);
    const Bitmap ground = common(withoutHoles(common(ink, marked)), marked);
    add(darkAreas, eroded(ground, square3()));
    return 0;
}

int Pg_FilterReducedImage(const Bitmap& areas) {
    if (!darkAreas) return -1;
    add(darkAreas, eroded(areas, square3()));
    return 0;
}
