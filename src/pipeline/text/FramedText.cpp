/*
 * Stretches zones that stand within a closed frame to nearly its full width, unless that would lay
 * them over another region or ruling they did not touch before.
 */
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"

#include <algorithm>

namespace {

// What the text overlaps itself is not in its way.
bool isFreeFor(int zone, const Box& wide) {
    return std::ranges::none_of(regionsAndRulings(), [&](int other) {
        const Box& box = outlineOf(other).box;
        return other != zone && Rect_Intersects(box, wide) && !Rect_Intersects(box, outlineOf(zone).box);
    });
}

} // namespace

void widenToFrames(const ClosedFrames& frames) {
    const int margin = Eng_Page().xDpi / 12;
    for (const int zone : Obj_Handles(Select::Zone)) {
        Box box = outlineOf(zone).box;
        const size_t frame = frames.around(box);
        // The count stands for no frame at all, so it has to be ruled out before the frame is
        // read.
        if (frame == frames.count() || !Box_Contains(frames[frame], box)) continue;
        // A zone that already comes closer to the frame than the margin keeps its edge.
        box.left = std::min(box.left, frames[frame].left + margin);
        box.right = std::max(box.right, frames[frame].right - margin);
        if (!isFreeFor(zone, box)) continue;
        const Outline wide{.corners = cornersOf(box)};
        Obj_SetAttrs(zone, {}, &wide);
    }
}
