#include "lines/finder/FinderChoice.h"

#include "fragments/FragmentGroupRecord.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace {

// Print has few small pieces: its stops, dots and accents. Where most pieces are small, the page is dirty, and lines
// are better found by the sizes of their ink. Letters below a large heading are small only beside that.
bool isDirty(const FragmentGroupList& groups) {
    constexpr size_t fewest = 60, mostSmall = 50; // in 100: clean print has 5, worn print up to 27
    size_t pieces = 0, small = 0;
    for (const FragmentGroupRecord& line : groups.records) {
        if (line.stats.isRowOfSigns) continue;
        const int smallest = std::max(Frag_UsualHeight(line.main) / 3, pageLimits().smallestTextHeight);
        pieces += line.main.size();
        small += size_t(std::ranges::count_if(
            line.main, [smallest](const auto& fragment) { return Box_Height(fragment->box) < smallest; }));
    }
    return pieces >= fewest && 100 * small > mostSmall * pieces;
}

} // namespace

LineFinder Ln_ChooseLineFinder(const FragmentGroupList& groups) {
    const auto asked = LineFinder(Eng_GetParam(Param::LineFinder));
    if (asked != LineFinder::ByLook) return asked;
    return isDirty(groups) ? LineFinder::BySizes : LineFinder::ByGroups;
}
