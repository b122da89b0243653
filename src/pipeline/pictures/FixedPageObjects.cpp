/*
 * Turns page-wide masks into internal objects with fixed handles. A mask becomes a list of runs
 * that the object keeps, together with an outline made of rectangles or of the whole page's
 * corners, as the engine's state demands. The old object is deleted before its handle is used
 * again. An empty mask still gives an object for the pictures and their candidates, but none for
 * the junctions.
 */
#include "pipeline/pictures/FixedPageObjects.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"

namespace {

// Letters may stand close to where rulings meet: only rows of solid ink are those of a ruling.
RectList rowsOfRulings(const RectList& junctions) {
    RectList rows;
    for (const Box& junction : junctions) {
        const Box box = clipped(junction, wholeOf(Eng_PageImage()));
        // Three quarters of the row must be ink: 30 pixels in a box 40 wide. The row number is
        // tested first, because the loop below goes one row past the box.
        const auto isRuled = [&](int y) {
            return y <= box.bottom && 4 * inkInRange(Eng_PageImage().row(y), box.left, box.right) >= 3 * Box_Width(box);
        };
        // The extra row is never ruled and so closes a run that reaches the bottom. In a box from
        // 10 to 14 with ruled rows 11 to 13, row 14 hands over 11 to 13 and row 15 nothing.
        for (int top = box.top, y = top; y <= box.bottom + 1; y++) {
            if (isRuled(y)) continue;
            if (y > top) rows.push_back({.left = box.left, .top = top, .right = box.right, .bottom = y - 1});
            top = y + 1;
        }
    }
    return rows;
}

Outline outlineOf(const RunList& area, const RectList& moreRects, int rowShift) {
    Outline outline;
    if (Eng_GetState(State::OutlineForm) == OutlineForm::Rectangles) {
        // Only rows are scaled here; makeObject has already brought the columns to page scale.
        outline.rects = Run_NewRectList(area, 0, rowShift, 0, 0);
        if (!moreRects.empty()) outline.rects = Rect_ConcatSorted(rowsOfRulings(outline.rects), moreRects);
        return outline;
    }
    outline.corners = cornersOf(wholeOf(Eng_Page()));
    return outline;
}

// An area without pixels is one too.
void makeObject(int handle, int type, bool cutsNothing, const Bitmap& mask, const RectList& moreRects,
                const ReductionShifts& shifts) {
    auto area = std::make_shared<RunList>();
    Bm_ToRunList(mask, *area);
    Run_ScaleColumns(*area, shifts.x, 0, 0);
    const Outline outline = outlineOf(*area, moreRects, shifts.y);
    // Read off the outline itself, so that the attribute can't disagree with it.
    const int form = outline.corners.empty() ? OutlineForm::Rectangles : OutlineForm::Corners;
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Internal},
                                 {.id = ObjectAttribute::Type, .value = type},
                                 {.id = ObjectAttribute::CutsNothing, .value = cutsNothing},
                                 {.id = ObjectAttribute::OutlineForm, .value = form}};
    Obj_SetAttrs(handle, entries, &outline);
    Obj_At(handle)->runSet = std::move(area);
}

// Where a vertical ruling runs into a horizontal one
Bitmap Pg_FindRulingJunctions(const RulingMasks& rulings) {
    // Widening and taking away the ruling itself leaves the pixels beside it. A crossing is thus
    // marked on the horizontal ruling, next to the vertical one.
    return common(without(dilatedH(rulings.vertical, 3), rulings.vertical), rulings.horizontal);
}

} // namespace

void Pg_RecreatePageObject2501(const RulingMasks& rulings, const RectList& rulingRects, const ReductionShifts& shifts) {
    // Before the test for junctions, or an object of an earlier pass would outlive them.
    Obj_Delete(FixedObject::Junctions);
    const Bitmap junctions = Pg_FindRulingJunctions(rulings);
    if (!Bm_IsEmpty(junctions))
        makeObject(FixedObject::Junctions, ObjectType::Junctions, false, junctions, rulingRects, shifts);
}

void Pg_CreateSpecialObjects(const Bitmap& pictureCandidates, const Bitmap& pictures, const ReductionShifts& shifts) {
    Pg_FreeSpecialObjectMasks();
    // Closed at half scale, where the square of six pixels covers twelve of the mask.
    const Bitmap candidates = doubled(closed(halved(pictureCandidates), fixedElement(FixedElement::Square6)));
    for (const int handle : {FixedObject::PictureCandidates, FixedObject::Pictures}) {
        Obj_Delete(handle);
        makeObject(handle, ObjectType::Special, true, handle == FixedObject::Pictures ? pictures : candidates, {},
                   shifts);
    }
}
