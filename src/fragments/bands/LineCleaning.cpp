#include "fragments/bands/LineCleaning.h"

#include "fragments/FragmentMarks.h"
#include "fragments/FragmentMeasures.h"
#include "imaging/BoxSize.h"

#include <algorithm>

namespace {

struct SpeckLimits {
    int height, width, meanRun;

    bool include(const FragmentRecord& fragment) const {
        const int own = fragment.runCount ? fragment.ink / fragment.runCount : 0;
        return Box_Height(fragment.box) <= height && Box_Width(fragment.box) <= width && own <= meanRun;
    }
};

void dropSpecks(FragmentGroupRecord& line, int xDpi, int yDpi) {
    const GroupStats& stats = line.stats;
    const int stroke = stats.strokeCount50;
    if (stroke <= 1) return;
    const int strokeHeight = stroke * yDpi / xDpi;
    const SpeckLimits inside{std::min(yDpi / 140, strokeHeight - 1), std::min(xDpi / 140, stroke - 1),
                             std::min(stats.thinStroke2, stroke - 2)};
    const SpeckLimits outside{std::min(yDpi / 100, strokeHeight), std::min(xDpi / 100, stroke), stroke - 2};
    const int upper = stats.baseRow - int(stats.bodyHeight * 1.3333);
    const int lower = stats.baseRow + int(stats.bodyHeight * 0.3333);
    line.main.remove_if([&](const auto& fragment) {
        const Box& box = fragment->box;
        const bool isOutside = box.bottom < upper || box.top > lower;
        return (isOutside && outside.include(*fragment)) || inside.include(*fragment);
    });
}

void attachTouchingFragments(FragmentGroupRecord& line) {
    Frag_SortListByLeft(line.shortList);
    auto firstNear = line.main.begin();
    for (auto place = line.shortList.begin(); place != line.shortList.end();) {
        const FragmentRecord& fragment = **place;
        const Box& box = fragment.box;
        const int reach = std::max(Box_Height(box), Box_Width(box)) / 2 + 2 * line.stats.strokeIndex50;
        const int64_t limit = int64_t(reach) * reach;
        const int x = centreColumn(box), y = (box.top + box.bottom) / 2;
        bool isAttached = false;
        if (fragment.mark != FragmentMark::Stray) {
            while (firstNear != line.main.end() && box.left > (*firstNear)->box.right + reach) ++firstNear;
            for (auto near = firstNear; near != line.main.end() && (*near)->box.left < box.right + reach; ++near) {
                isAttached = Frag_SquaredDistance(**near, x, y, limit, limit) <= limit;
                if (isAttached) break;
            }
        }
        place = isAttached ? moveFragment(line.shortList, place, line.attached) : std::next(place);
    }
    Frag_SortListByLeft(line.attached);
}

}

void Dk_CleanGroups(FragmentGroupList& lines, int xDpi, int yDpi) {
    for (FragmentGroupRecord& line : lines.records) {
        dropSpecks(line, xDpi, yDpi);
        attachTouchingFragments(line);
    }
}
