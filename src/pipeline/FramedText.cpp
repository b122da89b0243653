/*
 * Widens text zones sideways towards the closed frame around them, as long as no other zone,
 * picture or ruling is newly touched. Zones without a frame, or not wholly inside it, keep their
 * outline.
 */
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/ClosedFrames.h"
#include "pipeline/RegionMerging.h"

#include <algorithm>

namespace {

// What the text overlaps itself is not in its way.
bool isFreeFor(int zone, const Box& wide) {
    for (const int objectClass : {Select::Zone, Select::Picture, Select::VerticalRuling, Select::HorizontalRuling})
        for (const int other : Obj_Handles(objectClass)) {
            const Box& box = outlineOf(other).box;
            if (other != zone && Rect_Intersects(box, wide) && !Rect_Intersects(box, outlineOf(zone).box)) return false;
        }
    return true;
}

} // namespace

void widenToFrames(const ClosedFrames& frames) {
    // A twelfth of an inch: 25 pixels at 300 dpi.
    const int margin = Eng_Page().xDpi / 12;
    for (const int zone : Obj_Handles(Select::Zone)) {
        Box box = outlineOf(zone).box;
        const size_t frame = frames.around(box);
        if (frame == frames.count() || !Box_Contains(frames[frame], box)) continue;
        // Never narrows: with a frame from 100 and a margin of 25, a zone at 180 moves to 125 and
        // one at 110 stays. Top and bottom are kept.
        box.left = std::min(box.left, frames[frame].left + margin);
        box.right = std::max(box.right, frames[frame].right - margin);
        if (!isFreeFor(zone, box)) continue;
        Outline wide;
        wide.corners = {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
        Obj_SetAttrs(zone, {}, &wide);
    }
}
