/*
 * Paints the rectangle outlines of two fixed objects into masks on first request and keeps them
 * for later calls until they are freed.
 */
#include "pipeline/SpecialObjectMasks.h"

#include "engine/ImagePools.h"
#include "engine/RegionObject.h"
#include "pipeline/FixedPageObjects.h"
#include "pipeline/ObjectPainting.h"
#include "pipeline/OutlinePainting.h"
#include "pipeline/PageLevels.h"
#include "pipeline/PipelineHooks.h"

#include <optional>

namespace {

std::optional<SpecialObjectMasks> masks;

Bitmap maskOf(int object) {
    // An object that is absent or has another kind of outline yields an empty bitmap.
    if (!Obj_At(object) || Obj_At(object)->outlineForm != OutlineForm::Rectangles) return {};
    Bitmap mask = Pg_CreateLevelBitmap(0);
    Pg_PaintRectList(Pg_ObjectOutline(object), mask, 0, 0, -Pg_ScaleLevelX(0), -Pg_ScaleLevelY(0));
    return mask;
}

void Pg_BuildSpecialObjectMasks() {
    const ImageLevelScope level(ImageLevel::Engine);
    masks.emplace(maskOf(FixedObject::PictureCandidates), maskOf(FixedObject::Pictures));
}

} // namespace

// The reference holds only until Pg_FreeSpecialObjectMasks; later changes to the objects don't
// show before that call.
const SpecialObjectMasks& Pg_GetSpecialObjectMasks() {
    if (!masks) Pg_BuildSpecialObjectMasks();
    return *masks;
}

void Pg_FreeSpecialObjectMasks() { masks.reset(); }
