#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/Rulings.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"

namespace {

// Positions as seen after a half turn of the page
struct HalfTurn {
    int right = Eng_Page().width - 1, bottom = Eng_Page().height - 1;

    Point turned(Point point) const { return {right - point.x, bottom - point.y}; }
    Box turned(const Box& rect) const {
        return {.left = right - rect.right,
                .top = bottom - rect.bottom,
                .right = right - rect.left,
                .bottom = bottom - rect.top};
    }
};

void turnOutline(Outline& outline, const HalfTurn& turn) {
    outline.box = turn.turned(outline.box);
    for (Point& corner : outline.corners) corner = turn.turned(corner);
    for (Box& rect : outline.rects) rect = turn.turned(rect);
    Rect_SortTopLeft(outline.rects);
}

} // namespace

int Pg_FinishPageSetup() {
    Obj_RotateBoxes180();
    Eng_FlipRulings();
    Pg_EnableObjectRunSets();
    return 0;
}

void Obj_RotateBoxes180() {
    for (const int handle : Obj_Handles(Select::Any)) {
        RegionObject& object = *Obj_At(handle);
        turnOutline(object.outline, {});
        if (object.runSet) Run_Rotate180(*object.runSet, Eng_Page().width, Pg_RunSetFrameHeight());
    }
    Pg_MeasureFragmentObjects();
}
