#include "engine/control/PageGeometry.h"
#include "engine/control/RegionObject.h"
#include "imaging/RunListOperations.h"
#include "pipeline/DarkGround.h"
#include "pipeline/ObjectArea.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>

void Pg_ClearZoneFlags() {}

bool Pg_MeasureBoxEdgeInk(const ScanFragment&) { return false; }

// The whole outline: nothing that lies on top of the object is taken out of it.
ObjectArea Pg_GetObjectRunSet(int handle) {
    const RegionObject* object = Obj_At(handle);
    if (!object) return {};
    RectList visible = object->outline.rects;
    if (visible.empty()) visible.push_back(object->outline.box);
    for (Rect& rect : visible) {
        rect = {std::max(rect.left, 0), std::max(rect.top, 0), std::min(rect.right, Eng_Page().width - 1),
                std::min(rect.bottom, Eng_Page().height - 1)};
    }
    std::erase_if(visible, [](const Rect& rect) { return rect.right < rect.left || rect.bottom < rect.top; });
    if (visible.empty()) return {};
    return {std::make_shared<RunList>(Rect_NewRunList(visible)), 0};
}
