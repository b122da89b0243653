#include "lines/finder/FinderChoice.h"

#include "fragments/FragmentGroupRecord.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace {

// Print has few small pieces: its stops, dots and accents. Where most pieces are small, the page is dirty, and lines
// are better found by the sizes of their ink.
bool isDirty(const FragmentGroupList& groups) {
    constexpr size_t fewest = 60, mostSmall = 50; // in 100: clean print has 5, worn print up to 27
    std::vector<std::pair<int, int>> pieces;      // height, ink
    int64_t ink = 0;
    for (const FragmentGroupRecord& line : groups.records) {
        if (line.stats.isRowOfSigns) continue;
        for (const auto& fragment : line.main) {
            pieces.emplace_back(Box_Height(fragment->box), fragment->ink);
            ink += fragment->ink;
        }
    }
    std::ranges::sort(pieces);
    int64_t below = 0;
    size_t middle = 0;
    while (middle < pieces.size() && 2 * (below += pieces[middle].second) < ink) ++middle;
    if (middle >= pieces.size()) return false;
    const int letter = pieces[middle].first;
    const auto isSmall = [letter](const auto& piece) { return 3 * piece.first < letter; };
    const size_t small = std::ranges::count_if(pieces, isSmall);
    return pieces.size() >= fewest && 100 * small > mostSmall * pieces.size();
}

} // namespace

LineFinder Ln_ChooseLineFinder(const FragmentGroupList& groups) {
    const auto asked = LineFinder(Eng_GetParam(Param::LineFinder));
    if (asked != LineFinder::ByLook) return asked;
    return isDirty(groups) ? LineFinder::BySizes : LineFinder::ByGroups;
}
