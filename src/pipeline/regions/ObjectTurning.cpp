/*
 * Turns the page's objects by 180 degrees, with outlines and kept runs, and through
 * Pg_FinishPageSetup the rulings too. Fragments are measured again once all objects are turned.
 * Kept runs can count afterwards because they were turned along.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/Rulings.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"

namespace {

// Positions as seen after a half turn of the page
Point turned(Point point) { return {Eng_Page().width - 1 - point.x, Eng_Page().height - 1 - point.y}; }
// Opposite corners swap roles: on a page 100 wide, columns 10 to 29 become 70 to 89.
Box turned(const Box& box) {
    const Point leftTop = turned({box.right, box.bottom}), rightBottom = turned({box.left, box.top});
    return {.left = leftTop.x, .top = leftTop.y, .right = rightBottom.x, .bottom = rightBottom.y};
}

void turnOutline(Outline& outline) {
    outline.box = turned(outline.box);
    for (Point& corner : outline.corners) corner = turned(corner);
    for (Box& rect : outline.rects) rect = turned(rect);
    Rect_SortTopLeft(outline.rects);
}

} // namespace

void Pg_FinishPageSetup() {
    Obj_RotateBoxes180();
    Eng_FlipRulings();
    Pg_EnableObjectRunSets();
}

void Obj_RotateBoxes180() {
    for (const int handle : Obj_Handles(Select::Any)) {
        RegionObject& object = *Obj_At(handle);
        turnOutline(object.outline);
        // The rows of the set are scaled down, so it turns within its own frame height.
        if (object.runSet) Run_Rotate180(*object.runSet, Eng_Page().width, Pg_RunSetFrameHeight());
    }
    Pg_MeasureFragmentObjects();
}
