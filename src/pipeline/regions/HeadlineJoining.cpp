#include "engine/ObjectTable.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/RegionMerging.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool isRuledOff(const Box& above, const Box& below) {
    const Box between{.left = below.left, .top = above.bottom, .right = below.right, .bottom = below.top};
    return std::ranges::any_of(Obj_Handles(Select::HorizontalRuling),
                               [&](int ruling) { return Rect_Intersects(outlineOf(ruling).box, between); });
}

// The lines of one headline are as high as each other, and begin or have their middle below each other.
bool isNextLine(const Box& line, const Box& next) {
    const int height = Box_Height(line), nextHeight = Box_Height(next);
    const int lower = std::min(height, nextHeight), gap = next.top - line.bottom;
    if (gap < -lower / 2 || gap > lower || 2 * std::max(height, nextHeight) > 3 * lower) return false;
    const int shift = next.left - line.left, middles = next.left + next.right - line.left - line.right;
    return (2 * std::abs(shift) <= lower || std::abs(middles) <= lower) && !isRuledOff(line, next);
}

} // namespace

void joinHeadlines(RegionMerger& merger) {
    std::vector<int> zones = Obj_Handles(Select::Zone);
    std::erase_if(zones, [](int zone) { return Obj_At(zone)->type != ObjectType::Headline; });
    std::ranges::stable_sort(zones, {}, [](int zone) { return outlineOf(zone).box.top; });
    for (size_t i = 0; i < zones.size(); i++) {
        if (!Obj_At(zones[i])) continue;
        Box line = outlineOf(zones[i]).box;
        for (size_t k = i + 1; k < zones.size(); k++) {
            if (!Obj_At(zones[k]) || !isNextLine(line, outlineOf(zones[k]).box)) continue;
            line = outlineOf(zones[k]).box;
            merger.merge(zones[i], zones[k]);
        }
    }
}
