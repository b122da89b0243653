/*
 * Paints the outlines of the picture candidates and the pictures, two fixed objects of the page,
 * into bitmaps when they are first asked for, and keeps the pair for later calls. The reference
 * handed out points into that pair, so it must not outlive Pg_FreeSpecialObjectMasks.
 */
#include "pipeline/pictures/SpecialObjectMasks.h"

#include "engine/ImagePools.h"
#include "engine/RegionObject.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

#include <optional>

namespace {

std::optional<SpecialObjectMasks> masks;

Bitmap maskOf(int object) {
    if (!Obj_At(object) || Obj_At(object)->outlineForm != OutlineForm::Rectangles) return {};
    Bitmap mask = Pg_CreateLevelBitmap(0);
    Pg_PaintRectList(Pg_ObjectOutline(object), mask, atLevel(0));
    return mask;
}

void Pg_BuildSpecialObjectMasks() {
    const ImageLevelScope level(ImageLevel::Engine);
    masks.emplace(maskOf(FixedObject::PictureCandidates), maskOf(FixedObject::Pictures));
}

} // namespace

const SpecialObjectMasks& Pg_GetSpecialObjectMasks() {
    if (!masks) Pg_BuildSpecialObjectMasks();
    return *masks;
}

// The next request paints anew, from the outlines as they are then.
void Pg_FreeSpecialObjectMasks() { masks.reset(); }
