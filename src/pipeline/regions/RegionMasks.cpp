/*
 * Keeps one set of masks for the regions being worked on and fits outlines to them.
 * RegionMaskScope fills the shared masks when it is constructed and empties them when it is
 * destroyed. Pg_UpdateRegionOutlines joins the rectangles of each region over blank ground and
 * stores the result through Pg_SetRegionOutline, which paints it into the masks as well.
 */
#include "pipeline/regions/RegionMasks.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/RectList.h"
#include "imaging/rects/RectMerging.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// There is one set for the whole program, so scopes must not be nested: the end of the inner one
// would empty the masks of the outer one.
RegionMasks masks;

RectList joinedOverWhite(int handle, Bitmap& occupied) {
    const PageGeometry& page = Eng_Page();
    const Box wholePage = wholeOf(page);
    RectList rects = Pg_ObjectOutline(handle);
    Rect_ClipAll(rects, wholePage);
    Bm_MergeRectsOverBlank(rects, page.xDpi / 2, page.yDpi / 2, occupied, Pg_ScaleLevelX(1), Pg_ScaleLevelY(1));
    Rect_ClipAll(rects, wholePage);
    return rects;
}

void updateOutlines(int objectClass, const Bitmap& mask, bool keepsApart) {
    if (!mask) return;
    // The joining gets a copy that it may write to, while accepted outlines are painted into the
    // shared masks by Pg_SetRegionOutline.
    Bitmap occupied = copyOf(mask);
    for (const int handle : Obj_Handles(objectClass)) {
        const bool isLocked = objectClass == Select::Picture && Obj_At(handle)->flags & ObjectFlag::FromCaller;
        if (isLocked || Pg_ObjectOutline(handle).empty()) continue;
        const RectList joined = joinedOverWhite(handle, occupied);
        if (keepsApart && Pg_TouchesOtherRegion(handle, joined)) continue;
        Pg_SetRegionOutline(handle, joined);
    }
}

} // namespace

RegionMasks& Pg_RegionMasks() { return masks; }

RegionMaskScope::RegionMaskScope(const Bitmap& closed) {
    masks = {Pg_PaintObjectsWhere(Pg_IsRegionOrZone), Pg_PaintObjectsWhere(Pg_IsPaintableRegion),
             Obj_Handles(Select::Zone)};
    if (closed) {
        add(masks.all, closed);
        RunList runs;
        Bm_ToRunList(closed, runs);
        masks.closed = Run_NewRectList(runs, Pg_ScaleLevelX(1), Pg_ScaleLevelY(1), 0, 0);
    }
    // The list starts with all zones and keeps those that are horizontal rulings.
    std::erase_if(masks.rulingZones, [](int zone) { return Obj_At(zone)->type != ObjectType::HorizontalRuling; });
}

RegionMaskScope::~RegionMaskScope() { masks = {}; }

void Pg_SetRegionOutline(int handle, const RectList& rects) {
    setOutline(handle, rects);
    // Painting adds the new rectangles; cells of the former outline are not cleared here. Outside
    // a scope both masks are empty and are passed over, so the outline alone changes.
    if (masks.all) Pg_PaintRectList(rects, masks.all, atLevel(1));
    if (masks.narrow && Obj_At(handle)->objectClass != Select::Excluded)
        Pg_PaintRectList(rects, masks.narrow, atLevel(1));
}

int Pg_UpdateRegionOutlines(bool keepsApart) {
    if (Eng_GetState(State::OutlineForm) == OutlineForm::Corners) return -1;
    // The order matters: the joined zones are in both masks when pictures are tried, and the
    // joined pictures are in masks.all when the excluded areas follow.
    updateOutlines(Select::Zone, masks.all, keepsApart);
    updateOutlines(Select::Picture, masks.narrow, keepsApart);
    updateOutlines(Select::Excluded, masks.all, keepsApart);
    return 0;
}

bool Pg_TouchesOtherRegion(int handle, const RectList& rects) {
    const auto touches = [&](int other) {
        return other != handle && Obj_At(other)->type != ObjectType::Chained &&
               Rect_ListsTouch(rects, Pg_ObjectOutline(other));
    };
    return std::ranges::any_of(Obj_Handles({Select::Zone, Select::Picture}), touches);
}

void Pg_SimplifyRegionOutlines() {
    // An outline of one rectangle has nothing to overlap with and is left as it is.
    for (const int handle : Obj_Handles({Select::Zone, Select::Picture}))
        if (Pg_ObjectOutline(handle).size() > 1)
            setOutline(handle, Run_NewRectList(Rect_NewRunList(Pg_ObjectOutline(handle)), 0, 0, 0, 0));
}

bool Pg_PaintType14Regions(Bitmap& pictures) {
    bool hasAny = false;
    for (const int handle : Obj_Handles(Select::Picture)) {
        if (Obj_At(handle)->type != ObjectType::AddToMask) continue;
        Pg_PaintRectList(Pg_ObjectOutline(handle), pictures, atLevel(1));
        // This has to be asked before the object is deleted, and a picture with an empty outline
        // does not count.
        hasAny |= !Pg_ObjectOutline(handle).empty();
        Obj_Delete(handle);
    }
    return hasAny;
}
