#include "lines/SizeChanges.h"

#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <climits>
#include <functional>

namespace {

// What stands between two white gaps, roughly.
struct Group {
    size_t first;
    int right, tallest;
    std::vector<int> heights;

    // Dots and commas of large print are as tall as small letters.
    int lowestLetter() const {
        int lowest = tallest;
        for (const int height : heights)
            if (2 * height >= tallest) lowest = std::min(lowest, height);
        return lowest;
    }
};

std::vector<Group> groupsOf(const std::vector<Box>& pieces) {
    std::vector<Group> groups;
    for (size_t i = 0; i < pieces.size(); ++i) {
        const Box& box = pieces[i];
        const int height = Box_Height(box);
        if (height <= pageLimits().smallestTextHeight) continue; // a mark goes with what stands before it
        if (groups.empty() || 4 * (box.left - groups.back().right) > std::min(height, groups.back().tallest))
            groups.push_back({i, box.right, 0, {}});
        Group& group = groups.back();
        group.right = std::max(group.right, box.right);
        group.tallest = std::max(group.tallest, height);
        group.heights.push_back(height);
    }
    return groups;
}

// The height from which on groups are large; 0: all are about alike.
int largeSize(const std::vector<Group>& groups) {
    std::vector<int> heights;
    for (const Group& group : groups) heights.push_back(group.tallest);
    std::ranges::sort(heights, std::greater());
    const auto step = std::ranges::adjacent_find(heights, [](int large, int small) { return 2 * large >= 3 * small; });
    if (step == heights.end()) return 0;

    const int large = step[0], small = step[1];
    int lowestLarge = INT_MAX, lowestSmall = INT_MAX;
    for (const Group& group : groups) {
        if (2 * group.tallest < small) continue;
        int& lowest = group.tallest >= large ? lowestLarge : lowestSmall;
        lowest = std::min(lowest, group.lowestLetter());
    }
    // Capitals beside small letters are no larger print. Only where those have tall letters too, the sizes compare.
    const bool areComparable = large >= 2 * small || 6 * lowestSmall <= 5 * small;
    return areComparable && lowestLarge >= small ? large : 0;
}

}

std::vector<size_t> Ln_FindSizeChanges(const std::vector<Box>& pieces) {
    constexpr size_t mostChanges = 3;
    // A single tall letter begins a word, or is a bracket. Two or three small pieces may be quotation marks.
    constexpr size_t fewestLarge = 2, fewestSmall = 4;
    const std::vector<Group> groups = groupsOf(pieces);
    const int large = largeSize(groups);
    if (!large) return {};
    std::vector<size_t> changes;
    size_t letters = 0;
    for (size_t i = 0; i < groups.size(); ++i) {
        const auto isLarge = [&](size_t place) { return groups[place].tallest >= large; };
        letters += groups[i].heights.size();
        if (i + 1 < groups.size() && isLarge(i) == isLarge(i + 1)) continue;
        if (letters < (isLarge(i) ? fewestLarge : fewestSmall)) return {};
        if (i + 1 < groups.size()) changes.push_back(groups[i + 1].first);
        letters = 0;
    }
    return changes.size() > mostChanges ? std::vector<size_t>{} : changes;
}
